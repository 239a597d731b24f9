#pragma once

namespace engine {

/// Registers the scene "Gallery/Interface": every kind of element, alignment and text feature on one screen,
/// in five scripts. Its pointer works.
void RegisterInterfaceGallery();

} // namespace engine

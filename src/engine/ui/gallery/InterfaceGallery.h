#pragma once

namespace engine {

/// Registers the scene "Gallery/Interface", which shows the elements, alignments and text features on one
/// screen, with texts in five languages. Its controls can be used.
void RegisterInterfaceGallery();

} // namespace engine

#pragma once

namespace engine {

/// Registers scenes that show what the renderer can do, for eyes and tests: their names begin with
/// "Gallery/".
void RegisterGraphicsGallery();

} // namespace engine

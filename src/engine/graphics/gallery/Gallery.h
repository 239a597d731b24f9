#pragma once

namespace engine {

/// Registers scenes that show what the renderer can do. Their names begin with "Gallery/".
void RegisterGraphicsGallery();

} // namespace engine

#pragma once

/// Marks a place whose feature is still missing. Each text is logged once, as information, and nothing else
/// happens.
#define NOT_BUILT_YET(text) ::engine::ReportNotBuilt(text)

namespace engine {
void ReportNotBuilt(const char* text);
}

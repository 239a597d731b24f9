#include "engine/input/Cursor.h"

namespace engine {
namespace {
constinit CursorMode current;
}

CursorMode Cursor::Mode() { return current; }
void Cursor::Set(CursorMode mode) { current = mode; }

} // namespace engine

#include "content/Content.h"

void RegisterContent() {}

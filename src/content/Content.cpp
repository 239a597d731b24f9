#include "content/Content.h"
#include "content/materials/Materials.h"
#include "content/models/tools/ToolModels.h"

void RegisterContent() {
    RegisterMaterials();
    RegisterToolModels();
}

#include "content/Content.h"
#include "content/ground/GroundContent.h"
#include "content/scenes/GameScene.h"

void RegisterContent() {
    RegisterGround();
    RegisterGameScene();
}

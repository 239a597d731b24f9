#include "GameParts.h"
#include "content/Content.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Texture.h"
#include "engine/physics/BoxCollider.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Frame.h"
#include "play/map/landmarks/IVaelLandmarkView.h"
#include "rules/map/VaelLandmarks.h"

#include <gtest/gtest.h>

// Every landmark needs a model or, if it is a flag, a picture. A survey site's model must fit within the
// site's radius, where no dust lies and nobody can build.
TEST(LandmarkModels, AreThereAndKeepToTheirGround) {
    Frame::SetOrder(GameFrameOrder());
    RegisterContent();
    for (const VaelLandmark& landmark : VaelLandmarks::All()) {
        SCOPED_TRACE(landmark.id);
        if (!landmark.IsSite()) {
            EXPECT_TRUE(Resources::Load<Texture>(VaelLandmarks::FlagTexturePath + landmark.code));
            continue;
        }
        auto model = Resources::Load<Template>(std::string(VaelLandmarks::SiteModelPath) + landmark.model);
        ASSERT_TRUE(model);
        const SceneObject& site = model->Inert();
        EXPECT_TRUE(site.Get<IVaelLandmarkView>());
        EXPECT_TRUE(site.InChildren<BoxCollider>());
        for (Renderer* part : site.AllInChildren<Renderer>()) {
            Bounds box = part->LocalBounds();
            EXPECT_LT(std::max({box.high.x, box.high.z, -box.low.x, -box.low.z}), landmark.radius);
        }
    }
}

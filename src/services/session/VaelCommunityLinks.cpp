#include "services/session/VaelCommunityLinks.h"
#include "engine/platform/Platform.h"

#include <string_view>

namespace {
constexpr std::string_view ReviewPage = "", Invitation = ""; // to be filled in once the game has them
}

bool VaelCommunityLinks::HasReviewPage() { return !ReviewPage.empty(); }
void VaelCommunityLinks::OpenReview() { Platform::OpenAddress(std::string(ReviewPage)); }
bool VaelCommunityLinks::HasInvitation() { return !Invitation.empty(); }
void VaelCommunityLinks::OpenDiscord() { Platform::OpenAddress(std::string(Invitation)); }

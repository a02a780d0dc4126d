/*
 * Turns the reasons counted during a round into messages, in the order of the table and not of the
 * map.
 */
#include "hatchfollowing/following_round.h"

#include "application/say.h"
#include "hatch/message_names.h"

namespace
{

// Reasons are counted under the first number alone; the second is only ever said.
struct ReasonTold {
    unsigned one, several;
};
constexpr ReasonTold messages[] = {
    {Message::HatchStaysBehind, Message::HatchesStayBehind},
    {Message::BoundaryStaysBehind, Message::BoundariesStayBehind},
    {Message::BoundaryIsNotLoaded, Message::BoundariesAreNotLoaded},
    {Message::BoundaryLost, Message::BoundariesLost},
    {Message::HatchLeftBoundary, Message::HatchesLeftBoundaries},
    {Message::AreaParted, Message::AreasParted},
    {Message::EndsAtOpening, Message::EndAtOpenings},
    {Message::AreaLeftFace, Message::AreasLeftFaces},
    {Message::LiesBelowNewcomer, Message::LieBelowNewcomers},
    {Message::FollowedByPlace, Message::FollowedByPlaces},
    {Message::PartOfBoundaryLost, Message::PartsOfBoundariesLost},
};

} // namespace

void FollowingRound::tell() const
{
    // A count of 1 gives the first message without a number, a count of 3 the second with the 3. A
    // reason that is missing from the table is passed over silently.
    for (const auto& [one, several] : messages)
        if (const auto reason = reasons.find(one); reason != reasons.end() && reason->second > 1)
            sayLoss(several, reason->second);
        else if (reason != reasons.end())
            sayLoss(one);
}

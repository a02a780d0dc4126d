#include "application/say.h"
#include "commandloop/machine.h"
#include "drawing/new_curves.h"
#include "input/keyword_question.h"
#include "selection/ZrEntitySelector.h"
#include "surfaces/message_names.h"
#include "surfaces/private/paths.h"
#include "surfaces/private/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{
enum class Way { Sections, Path, Ruled, None };

Way askWay()
{
    switch (askKeyword(Message::AskLoftWay, Message::LoftKeywords)) {
    case 1: return Way::Path;
    case 2:
    case UDStatus::Null: return Way::Sections;
    case 3: return Way::Ruled;
    default: return Way::None;
    }
}

std::unique_ptr<ZrGeCurve3d> askPath()
{
    for (;;) {
        EntityPick pick;
        if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskLoftPath)) != UDStatus::Value)
            return nullptr;
        if (std::unique_ptr<ZrGeCurve3d> path = pathAlong(pick.entry.entity))
            return path;
        say(Message::NoSuchPath);
    }
}
} // namespace

void loftCommand()
{
    std::vector<Profile> sections = askProfiles(Message::AskLoftSections);
    if (sections.size() < 2)
        return sections.empty() ? void() : say(Message::TooFewSections);
    const Way way = askWay();
    const std::unique_ptr<ZrGeCurve3d> path = way == Way::Path ? askPath() : nullptr;
    if (way == Way::None || (way == Way::Path && !path))
        return;
    std::vector<zr::SharedShape> areas;
    for (const Profile& section : sections)
        areas.push_back(section.area->shape());
    makeSolid(sections, [&](ZrDb3dSolid& solid) {
        zr::ShapeKernel* const kernel = zr::shapeKernel();
        if (!kernel)
            return Zorv::eModuleMissing;
        const zr::ShapeResult result = kernel->lofted(
            areas, path ? std::vector<const ZrGeCurve3d*>{path.get()} : std::vector<const ZrGeCurve3d*>(),
            way == Way::Ruled);
        return result.shape ? solid.setShape(result.shape) : result.status;
    });
}

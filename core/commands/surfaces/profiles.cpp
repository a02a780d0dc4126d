#include "surfaces/profiles.h"

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/machine.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "drawing/new_curves.h"
#include "input/keyword_question.h"
#include "modeler/shape_kernel.h"
#include "selection/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solids/areas.h"
#include "surfaces/bodies.h"
#include "surfaces/message_names.h"

Line Profile::line() const
{
    Line line;
    for (const auto& piece : pieces)
        line.push_back(piece.get());
    return line;
}

ZrGePoint3d Profile::middle() const
{
    if (!area)
        return pieces.front()->startPoint();
    zr::AreaProperties properties;
    area->getAreaProp(properties);
    return properties.centroid;
}

static bool makesSurfaces = false; // of closed curves, until the user chooses anew

static WordAnswer chooseMode(const ZrString&, SSet&)
{
    const int answer =
        askKeyword(makesSurfaces ? Message::AskModeOfSurfaces : Message::AskModeOfSolids, Message::ModeWords);
    if (answer > 0)
        makesSurfaces = answer == 2;
    return WordAnswer::AsksAgain;
}

static Profile profileOf(const ZrDbEntity& entity, Takes takes)
{
    Profile profile{entity.objectId(), takes == Takes::Lines ? nullptr : areaOf(entity)};
    if (takes != Takes::Closed && (ZrDbCurve::cast(&entity) || profile.area))
        entity.getEdges(profile.pieces);
    if (takes == Takes::OpenToo && makesSurfaces)
        profile.area.reset();
    return profile;
}

std::vector<Profile> askProfiles(unsigned question, Takes takes)
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(question);
    if (takes == Takes::OpenToo) {
        prompts.keywords = rcCoreMsg(Message::ModeKeyword);
        prompts.onKeyword = chooseMode;
    }
    std::vector<Profile> profiles;
    while (profiles.empty()) {
        if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts) < 1)
            return {};
        int refused = 0;
        for (const ent_id& each : documentSelections()->previous) {
            const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            Profile profile = entity ? profileOf(*entity, takes) : Profile{};
            profile.area || !profile.pieces.empty() ? profiles.push_back(std::move(profile))
                                                    : void(++refused);
        }
        if (refused > 0 && muttering())
            aprintf(rcCoreMsg(Message::ProfilesRefused), refused);
        if (profiles.empty() && usrbrk())
            return {};
    }
    return profiles;
}

static void tellFailures(int count)
{
    if (count > 0 && muttering())
        aprintf(rcCoreMsg(Message::ProfilesFailed), count);
}

static bool make(const Profile& profile, const MakeSolid& makeSolid, const MakeSurface& makeSurface)
{
    if (profile.area) {
        auto solid = std::make_unique<ZrDb3dSolid>();
        return makeSolid(*solid, *profile.area) == Zorv::eOk && addToDrawing(std::move(solid));
    }
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const zr::ShapeResult result = kernel ? makeSurface(*kernel, profile.line()) : zr::ShapeResult();
    return addBody(result.shape);
}

void makeBodies(const std::vector<Profile>& profiles, const MakeSolid& solid, const MakeSurface& surface)
{
    int failed = 0;
    for (const Profile& profile : profiles) {
        make(profile, solid, surface) ? eraseSource(profile.source) : void(++failed);
        if (usrbrk())
            return;
    }
    tellFailures(failed);
}

void makeOne(std::span<const Profile> profiles, const zr::ShapeResult& result)
{
    if (!addBody(result.shape))
        return tellFailures(static_cast<int>(profiles.size()));
    for (const Profile& profile : profiles)
        eraseSource(profile.source);
}

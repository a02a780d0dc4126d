// -HATCH: the user points into areas, and sees them filled.
#include <cmath>

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/traced_area.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "hatch/hatch_command.h"
#include "hatch/hatch_maker.h"
#include "hatch/hatch_options.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchDrawJig.h"
#include "hatch/ZrHatchLivePreview.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "input/ZrEdOsnapDisabler.h"
#include "regeneration/append.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrQueryEntity.h"
#include "variables/system_variables.h"

std::vector<ZrDbHatchLoop> hatchLoops(std::vector<TracedLoop> traced)
{
    std::vector<ZrDbHatchLoop> loops;
    for (TracedLoop& each : traced) {
        ZrDbHatchLoop& loop = loops.emplace_back(ZrDbHatchLoop::ofCurves(std::move(each.curves)));
        loop.type |= each.isText ? ZrDbHatch::kTextbox : ZrDbHatch::kDerived;
        loop.sources = std::move(each.objects);
    }
    return loops;
}

std::vector<ZrDbHatchLoop> loopsAround(const ZrGePoint3d& point)
{
    return hatchLoops(traceAreaOrTell(point).loops);
}

namespace
{

class HatchRun
{
public:
    HatchRun() { ZrBoundaryHatchCmd::getHatchInfoFromSysvar(m_settings); }

    void run()
    {
        bool isCancelled = false;
        while (step(isCancelled)) {
        }
        if (m_hatch.isNull())
            return;
        if (isCancelled)
            delent(m_hatch);
        else
            settleHatch(m_hatch, settings());
    }

private:
    struct Pick {
        ZrGePoint2d seed;
        AreaMark area;
        bool hasGap;
        std::vector<ZrDbHatchLoop> loops;
    };

    // What was traced across a gap can't be found again: it follows nobody.
    fb0data settings() const
    {
        fb0data settings = m_settings;
        settings.associative = settings.associative &&
                               std::ranges::none_of(m_picks, [](const Pick& pick) { return pick.hasGap; });
        return settings;
    }

    // False: that was all.
    bool step(bool& isCancelled)
    {
        enum Option {
            Properties = 1,
            Select,
            Draw,
            RemoveObjects, // the same as islands
            Advanced,
            Undo,
            DrawOrder,
            Origin,
            RemoveIslands,
            Annotative,
            Colors,
            Layer,
            Transparency,
            Match
        };
        if (muttering())
            aprintf(rcCoreMsg(Message::HatchesWith), m_settings.pattern.name);
        ZrGePoint3d point;
        const int status =
            askPoint(rcCoreMsg(Message::AskInsidePoint), point, rcCoreMsg(Message::InsideKeywords),
                     [&] { return m_preview.at(point, m_settings, m_choice); });
        bool goesOn = true;
        switch (status) {
        case UDStatus::Value: pick(point); return true;
        case Properties: askPattern(); break;
        case Select: select(); break;
        case Draw: return ZrHatchDrawJig().acquireHatch() == ZrHatchDrawJig::End::SelectsObjects;
        case Undo: undo(); break;
        case RemoveIslands: goesOn = remove(); break;
        case Advanced: goesOn = askAdvanced(m_settings, m_choice); break;
        case DrawOrder: goesOn = askDrawOrder(m_settings); break;
        case Origin: goesOn = askOrigin(m_settings); break;
        case Colors: goesOn = askColors(m_settings); break;
        case Layer: goesOn = askLayer(m_settings); break;
        case Transparency: goesOn = askTransparency(m_settings); break;
        case Annotative: askAnnotative(); break;
        case Match: match(); break;
        default: goesOn = false; break;
        }
        isCancelled = status == UDStatus::Cancelled || (status > 0 && !goesOn);
        if (goesOn)
            show();
        return goesOn;
    }

    void askAnnotative()
    {
        m_settings.isAnnotative = yorn1(rcCoreMsg(Message::AskAnnotative), m_settings.isAnnotative);
        if (!cancel())
            setSysVarInt(L"HPANNOTATIVE", m_settings.isAnnotative);
    }

    // The look of a hatch that is there; its origin only if HPINHERIT wants that.
    void match()
    {
        EntityPick pick;
        while (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskHatchToMatch)) == UDStatus::Value) {
            const ZrDbObjectPointer<ZrDbHatch> hatch(pick.entry.entity);
            if (!hatch) {
                aprintf(rcCoreMsg(Message::NoHatch));
                continue;
            }
            const ZrGePoint2d origin = m_settings.origin;
            m_settings = settingsOf(pick.entry.entity);
            m_settings.pattern.color = hatch->color();
            m_settings.pattern.background = hatch->backgroundColor();
            m_settings.originMode = 0;
            m_settings.origin = getSysVarInt(L"HPINHERIT", 0) ? originOf(*hatch) : origin;
            ZrBoundaryHatchCmd::setHatchInfoToSysvar(m_settings, false);
            return;
        }
    }

    static ZrGePoint2d originOf(const ZrDbHatch& hatch) // in the user's system
    {
        const ZrGePoint2d inPlane = hatch.originPoint();
        ZrGePoint3d origin = hatch.impHatch()->toWorld() * ZrGePoint3d(inPlane.x, inPlane.y, 0);
        zrdbWcs2Ucs(origin);
        return {origin.x, origin.y};
    }

    void askPattern()
    {
        fb0data changed = m_settings;
        if (ZrHatchPatternAcquisition().hatch1(changed) == ZrHatchPatternAcquisition::Answer::Taken)
            m_settings = changed;
    }

    void pick(const ZrGePoint3d& point)
    {
        TracedArea area = traceAreaOrTell(point, m_choice);
        if (area.result != TraceResult::Found)
            return;
        const bool isKnown =
            std::ranges::any_of(m_picks, [&](const Pick& other) { return other.area == area.mark(); });
        if (isKnown) {
            aprintf(rcCoreMsg(Message::PickedTwice));
            return;
        }
        m_picks.push_back(
            {{point.x, point.y}, area.mark(), area.hasGap(), hatchLoops(std::move(area.loops))});
        show();
    }

    void select()
    {
        if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace) > 0)
            m_objects.append(GetDocGlobals()->GetEntitySelectionSetPtr()->ids());
    }

    void undo()
    {
        if (m_picks.empty())
            aprintf(rcCoreMsg(Message::NoPickToUndo));
        else
            m_picks.pop_back();
    }

    // Loops of the objects that the user picks bound nothing then. False: he cancelled that.
    bool remove()
    {
        if (m_picks.empty() && m_objects.isEmpty()) {
            aprintf(rcCoreMsg(Message::NothingToRemove));
            return true;
        }
        std::vector<std::pair<std::vector<Pick>, ZrDbObjectIdArray>> before;
        for (;;) {
            const ZrString keywords = before.empty() ? ZrString() : rcCoreMsg(Message::UndoKeyword);
            const ZrString question =
                rcCoreMsg(before.empty() ? Message::AskIsland : Message::AskIslandOrUndo);
            EntityPick pick;
            const int status = ZrEntitySelector().pickEntity(pick, question, keywords);
            if (status == UDStatus::Null || status == UDStatus::Cancelled)
                return status == UDStatus::Null;
            if (status > 0) {
                std::tie(m_picks, m_objects) = before.back();
                before.pop_back();
            } else if (status == UDStatus::Value) {
                before.emplace_back(m_picks, m_objects);
                if (!removeLoopsAt(pick.point)) {
                    before.pop_back();
                    aprintf(rcCoreMsg(Message::BoundsNothing));
                }
            }
            show();
        }
    }

    bool removeLoopsAt(const ZrGePoint3d& point)
    {
        constexpr int all = QueryFlag::AllUnderTheBox | QueryFlag::WithoutGroups; // the hatch lies there too
        ZrQueryEntity query;
        const SSet& under = query.DoPick(point, all, RejectBit::ForEditing);
        bool isFound = false;
        for (const ent_id& each : under)
            isFound = isFound || removeLoopsOf(each.entity);
        return isFound;
    }

    bool removeLoopsOf(ZrDbObjectId object)
    {
        bool isFound = m_objects.removeFirst(object);
        for (Pick& pick : m_picks)
            isFound |= std::erase_if(pick.loops, [=](const ZrDbHatchLoop& loop) {
                           return loop.sources.contains(object);
                       }) > 0;
        std::erase_if(m_picks, [](const Pick& pick) { return pick.loops.empty(); });
        return isFound;
    }

    // The hatch is in the drawing from the first area on, so that the user sees it.
    void show()
    {
        std::unique_ptr<ZrDbHatch> hatch = newHatch();
        addLoopsOf(m_objects, *hatch);
        ZrDbImpHatch& data = *hatch->impHatch();
        for (const Pick& pick : m_picks) {
            data.loops.insert(data.loops.end(), pick.loops.begin(), pick.loops.end());
            data.seedPoints.push_back(pick.seed);
        }
        if (data.loops.empty()) {
            if (!m_hatch.isNull())
                delent(m_hatch);
            m_hatch = {};
        } else if (!finishHatch(*hatch, settings())) {
            if (!m_picks.empty())
                m_picks.pop_back();
        } else if (const ZrDbObjectPointer<ZrDbHatch> shown(m_hatch, ZrDb::kForWrite); shown) {
            shown->copyFrom(hatch.get());
        } else if (ZrDbHatch* const added = hatch.release(); apndrZrDbEntity(added) == Zorv::eOk) {
            m_hatch = added->objectId();
        }
    }

    fb0data m_settings;
    TraceChoice m_choice;
    ZrHatchLivePreview m_preview;
    std::vector<Pick> m_picks;
    ZrDbObjectIdArray m_objects; // that were selected
    ZrDbObjectId m_hatch;
};

} // namespace

void fhatch(bool isGradient)
{
    setSysVarInt(L"HATCHTYPE", isGradient);
    setSysVarInt(L"HPRELATIVEPS", 0);
    const ZrEdOsnapDisabler clicksStayWhereTheyAre;
    HatchRun().run();
}

// HATCH of objects that the user selects or draws, and the entries of all hatch commands.
#include "hatch/hatch_command.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "drawing/new_curves.h"
#include "hatch/hatch_maker.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchDrawJig.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "requests/prompts.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"

namespace
{

// Selected, or drawn for it: then the user may want to keep the outline.
class Boundary
{
public:
    // Runs when a round in hatchCommand ends, so after hatchObjects has read the outlines. The
    // hatch follows no objects, so deleting them leaves it as it is.
    ~Boundary()
    {
        for (const ZrDbObjectId outline : m_drawn)
            if (!m_keeps)
                delent(outline);
    }

    enum class Answer { Objects, None, DrawsHatch };
    // Selected objects come first. Without them, a keyword leads to drawing the hatch itself, and
    // an empty selection that was not cancelled leads to drawing outlines. None is the answer when
    // the user cancels the selection or draws nothing.
    Answer ask()
    {
        prompt(rcCoreMsg(Message::AskBoundary));
        ZrEidSelHandler selector;
        ZrEntitySelectorPrompts prompts;
        prompts.keywords = rcCoreOptions(Message::AskBoundary);
        if (selector.MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForReading, prompts) > 0) {
            m_objects = documentSelections()->previous.ids();
            return Answer::Objects;
        }
        if (selector.promptStatus() == Zorv::eKeyword)
            return Answer::DrawsHatch;
        return !cancel() && draw() ? Answer::Objects : Answer::None;
    }
    const ZrDbObjectIdArray& objects() const { return m_objects; }

private:
    // Outlines are collected until one comes back null or the user cancels. Those finished by then
    // still count: a cancel after two outlines leaves these two as the boundary.
    bool draw()
    {
        m_keeps = askYesNo(Message::AskKeepOutline, false).is(L"Yes");
        while (!cancel()) {
            const ZrDbObjectId outline = drawOutline();
            if (outline.isNull())
                break;
            m_drawn.append(outline);
        }
        m_objects = m_drawn;
        return !m_drawn.isEmpty();
    }

    ZrDbObjectIdArray m_objects, m_drawn;
    bool m_keeps = false;
};

// The hatch stays as it is when its boundary changes.
void hatchObjects(const ZrDbObjectIdArray& boundary, const fb0data& settings, bool asLines)
{
    // It stays outside of the database until it is appended, so the early return and the branch
    // that adds only lines both free it.
    std::unique_ptr<ZrDbHatch> hatch = newHatch();
    addLoopsOf(boundary, *hatch);
    if (!finishHatch(*hatch, settings))
        return;
    hatch->setAssociative(false);
    hatch->removeAssocObjIds();
    ZrDbObjectIdArray made;
    // A filled hatch is added as a hatch even if asLines is set.
    if (asLines && !isFilled(*hatch))
        made = addLinesOf(*hatch);
    else if (ZrDbHatch* const added = hatch.release(); apndrZrDbEntity(added) == Zorv::eOk)
        made.append(added->objectId());
    if (!made.isEmpty())
        placeInOrder(made, boundary, settings.drawOrder);
}

} // namespace

void hatchCommand()
{
    fb0data settings;
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    settings.pattern.islandStyle = ZrDbHatch::kNormal; // old scripts say otherwise behind the pattern's name
    ZrHatchPatternAcquisition pattern;
    if (pattern.hatch1(settings) != ZrHatchPatternAcquisition::Answer::Taken)
        return;
    for (;;) {
        // Made anew in each round, so that outlines drawn in one round don't count in the next.
        Boundary boundary;
        const Boundary::Answer answer = boundary.ask();
        if (answer == Boundary::Answer::Objects)
            hatchObjects(boundary.objects(), settings, !pattern.keepsHatch(settings.pattern.name));
        if (answer != Boundary::Answer::DrawsHatch)
            return;
        using End = ZrHatchDrawJig::End;
        // Any other end goes back to the question for objects, with the same pattern settings.
        if (const End end = ZrHatchDrawJig().acquireHatch(); end == End::Drawn || end == End::Nothing)
            return;
    }
}

static constexpr unsigned char tracing = 3; // the version of HATCH from which on it asks for points

void ccHATCH()
{
    // Version 2, for instance, goes on to hatchCommand and asks for objects, while version 3 goes
    // to fhatch.
    if (zredGetCommandVersion() >= tracing) {
        fhatch(false);
        return;
    }
    setSysVarInt(L"HATCHTYPE", 0);
    hatchCommand();
}
void cchHATCH()
{
    fhatch(false);
}
void ccBHATCH()
{
    fhatch(false);
}
void cchBHATCH()
{
    fhatch(false);
}
void ccGRADIENT()
{
    fhatch(true);
}

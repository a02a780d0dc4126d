/*
 * Shows what a selection would do while the user is still making it. A ZrSelectionPreview passes
 * its calls to a ZrSelectionPreviewManager, which it has only while a ZrSelectionPreviewEnabler is
 * at work; without one, most calls answer eNotApplicable. The enabler chooses between the
 * command's preview and the default one, creates the manager or borrows that of an outer enabler,
 * and holds back the highlight under the pointer. Its follower() feeds the manager with the window
 * being drawn. What the enabler changes is put back by endPreview() and its destructor.
 */
#include "selection/private/ZrSelectionPreviewManager.h"

#include "database/coordinates.h"
#include "database/open_objects.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrRxClass.h"
#include "selected/pointer_highlight.h"
#include "selection/preview_filter.h"
#include "throat/named_sets.h"
#include "variables/system_variables.h"

ZR_RX_QUEUED_CLASS(ZrSelectionPreview, L"ZrRxObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrCommandSelectionPreview, L"ZrSelectionPreview", nullptr)

using Status = Zorv::ErrorStatus;

// What a preview is asked for and does

ZrSelectionPreview::ZrSelectionPreview() = default;
// Defined here, where the manager's header is included, because std::unique_ptr can delete only a
// complete type.
ZrSelectionPreview::~ZrSelectionPreview() = default;

bool ZrSelectionPreview::isPreviewingEnabled() const
{
    return getSysVarInt(L"COMMANDPREVIEW") > 0;
}

Status ZrSelectionPreview::getPreviewOptions(ZrSelectionPreviewOptions& options) const
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    // A copy: changes to it have no effect until setPreviewOptions() hands it back.
    options = m_manager->options;
    return Zorv::eOk;
}

Status ZrSelectionPreview::setPreviewOptions(const ZrSelectionPreviewOptions& options)
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    m_manager->options = options;
    return Zorv::eOk;
}

bool ZrSelectionPreview::isInterrupted() const
{
    return m_manager && m_manager->isInterrupted();
}

Status ZrSelectionPreview::openEntity(ZrDbEntity*& entity, ZrDbObjectId id, ZrDb::OpenMode mode,
                                      bool openErased)
{
    // Cleared first, so the caller finds null after a null id.
    entity = nullptr;
    if (id.isNull())
        return Zorv::eNullId;
    // With a manager the mode isn't passed on; it counts only for the plain open without one.
    return m_manager ? m_manager->openEntity(entity, id, openErased)
                     : zrdbOpenObject(entity, id, mode, openErased);
}

Status ZrSelectionPreview::closeEntity(ZrDbEntity* entity)
{
    if (!entity)
        return Zorv::eBadArgument;
    // An entity without an id is in no database, so there is nothing to close.
    return entity->objectId().isNull() ? Zorv::eOk : entity->close();
}

Status ZrSelectionPreview::addPreviewEntity(std::unique_ptr<ZrDbEntity> entity, const ZrDbEntity* original)
{
    // The entity belongs to this call from the start: without a manager it is destroyed on return,
    // so the caller must not go on using a raw pointer to it.
    if (!m_manager)
        return Zorv::eNotApplicable;
    return entity ? m_manager->add(std::move(entity), original) : Zorv::eBadArgument;
}

Status ZrSelectionPreview::removePreviewEntity(const ZrDbEntity* entity)
{
    // Hides the entity by its style; the manager isn't told to give it up. A null entity is
    // answered with eBadArgument there.
    return setPreviewStyle(entity, {ZrEdDragStyle::Normal, ZrEdDragStyle::Hidden});
}

Status ZrSelectionPreview::setPreviewStyle(ZrDbObjectId id, const ZrEdDragStyle& style)
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    if (id.isNull())
        return Zorv::eNullId;
    m_manager->setStyle(id, style);
    return Zorv::eOk;
}

Status ZrSelectionPreview::setPreviewStyle(const ZrDbEntity* entity, const ZrEdDragStyle& style)
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    return entity ? m_manager->setStyle(entity, style) : Zorv::eBadArgument;
}

Status ZrSelectionPreview::suspendPreview(ZrDbObjectId id)
{
    // The same style as in removePreviewEntity(), but for an object named by its id.
    return setPreviewStyle(id, {ZrEdDragStyle::Normal, ZrEdDragStyle::Hidden});
}

Status ZrSelectionPreview::highlight(const ZrDbFullSubentPath& path)
{
    return m_manager ? m_manager->highlight(path, true) : Zorv::eNotApplicable;
}

Status ZrSelectionPreview::unHighlight(const ZrDbFullSubentPath& path)
{
    return m_manager ? m_manager->highlight(path, false) : Zorv::eNotApplicable;
}

Status ZrSelectionPreview::getSelectedEntities(ZrArray<ZrDbFullSubentPath>& paths) const
{
    // Emptied before the check, so a failed call leaves no old paths behind.
    paths.clear();
    const SSet* const selected = m_manager ? m_manager->mode.runningSelectionSet() : nullptr;
    if (!selected)
        return Zorv::eNotApplicable;
    for (const ent_id& entry : *selected)
        extractFullSubentPath(entry, paths);
    return Zorv::eOk;
}

Status ZrSelectionPreview::setInitialHighlight(const ZrDbFullSubentPath& path, bool highlight,
                                               bool highlighted)
{
    return m_manager ? m_manager->options.setInitialHighlight(path, highlight, highlighted)
                     : Zorv::eNotApplicable;
}

Status ZrSelectionPreview::updatePreview()
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    m_manager->update();
    return Zorv::eOk;
}

void ZrSelectionPreview::setErrorMessage(const ZrString& message)
{
    // Just stored, with or without a manager. It reaches the manager at the next setErrorCursor(),
    // so the message has to be set first.
    m_error = message;
}

Status ZrSelectionPreview::setErrorCursor()
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    m_manager->setError(m_error);
    return Zorv::eOk;
}

// Previews of commands

ZrDbObjectId ZrCommandSelectionPreview::originalEntityId(const ZrDbEntity* entity) const
{
    if (!entity)
        return {};
    const ZrDbObjectId own = entity->objectId();
    // Entities made for the preview have no id of their own; for those the manager is asked which
    // object they stand for.
    return own.isNull() && m_manager ? m_manager->originalOf(entity) : own;
}

LNSEL_TYP ZrCommandSelectionPreview::selectionType() const
{
    return m_manager ? m_manager->mode.selectionType() : LNSEL_NONE;
}

Status ZrCommandSelectionPreview::setQueryFlags(int queryFlags, int rejectMask)
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    m_manager->mode.setQueryFlags(ZrSelectionPreviewMode::Add, queryFlags, rejectMask);
    return Zorv::eOk;
}

// Serves the on/off options: the caller names the setter by a member pointer, and the check for a
// manager stands here once.
Status ZrCommandSelectionPreview::change(void (ZrSelectionPreviewOptions::*option)(bool), bool on)
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    (m_manager->options.*option)(on);
    return Zorv::eOk;
}

Status ZrCommandSelectionPreview::getCursorPoint(ZrGePoint3d& point) const
{
    if (!m_manager)
        return Zorv::eNotApplicable;
    // The pointer goes through cvwtl(), as the picked points do; getFencePoints() gives its points
    // unconverted.
    cvwtl(m_manager->pointer().data(), point.data());
    return Zorv::eOk;
}

Status ZrCommandSelectionPreview::getPickedPoints(ZrArray<ZrGePoint3d>& points) const
{
    // The outline without its last point, converted in place: three points give two. Without a
    // manager the array is empty, so both steps below do nothing and the status tells why.
    const Status status = getFencePoints(points);
    if (!points.isEmpty())
        points.removeLast();
    for (ZrGePoint3d& point : points)
        cvwtl(point.data(), point.data());
    return status;
}

Status ZrCommandSelectionPreview::getFencePoints(ZrArray<ZrGePoint3d>& points) const
{
    points.clear();
    if (!m_manager)
        return Zorv::eNotApplicable;
    for (const ZrGePoint3d& point : m_manager->outline())
        points.append(point);
    return Zorv::eOk;
}

void ZrCommandSelectionPreview::resetPreview()
{
    if (m_manager)
        m_manager->reset();
}

bool ZrCommandSelectionPreview::selectedEntitiesHasChanged() const
{
    return m_manager && m_manager->selectionHasChanged;
}

void ZrCommandSelectionPreview::updatePreviewForSelectionChange(ZrCommandSelectionPreview* preview)
{
    if (!preview || !preview->m_manager)
        return;
    // True just during the update, so that selectedEntitiesHasChanged() tells code called from
    // there why it runs.
    preview->m_manager->selectionHasChanged = true;
    preview->updatePreview();
    // The update may have ended the preview and with it the manager, so it is checked again.
    if (preview->m_manager)
        preview->m_manager->selectionHasChanged = false;
}

// What prompts for objects show by themselves

namespace
{
// Stands in where a command has no preview of its own or has it switched off. It highlights what
// the drawn outline would select.
class ZrDefaultSelectionPreview : public ZrSelectionPreview
{
public:
    // The kinds of selection that draw an outline. The enabler also uses this to decide how to
    // treat the highlight under the pointer.
    static bool takes(LNSEL_TYP type)
    {
        switch (type) {
        case LNSEL_QUICKFENCE:
        case LNSEL_WPOLYGON:
        case LNSEL_CPOLYGON:
        case LNSEL_FENCE:
        case LNSEL_CROSSING:
        case LNSEL_WINDOW:
        case LNSEL_BOX: return true;
        default: return false; // a click: what it would take stands out anyway
        }
    }

private:
    void startPreview() override
    {
        // Starts from fresh options. setPreviewOptions() needs the manager, which the enabler
        // creates before it calls this.
        ZrSelectionPreviewOptions options;
        options.setPreviewStyle({});
        options.setEnableDragNotifications(false);
        setPreviewOptions(options);
    }
    void endPreview() override {}
    bool isPreviewingEnabled() const override
    {
        // Has a variable of its own, apart from COMMANDPREVIEW, and depends on whether a command
        // is running.
        return getSysVarInt(L"SELECTIONPREVIEWLIMIT") > 0 && isPreviewWanted(activity().commandDepth > 0);
    }

    bool processSelection(const zds_name& set) override
    {
        // Only collected here: nothing is highlighted until the filters have had their say. The
        // set must exist, since the result of the lookup is used unchecked.
        ZrArray<ZrDbFullSubentPath> paths;
        for (const ent_id& entry : *findSelectionSet(&set))
            if (!isLeftOutOfPreviews(entry.entity))
                extractFullSubentPath(entry, paths);
        // Each filter sees the list as first asked, together with the paths as the filters before
        // it left them.
        const ZrArray<ZrDbFullSubentPath> asked = paths;
        for (ZrEdSSGetFilter* const filter :
             std::vector(currentInputPointManager()->selectionFilters(SelectionFilterRole::Preview)))
            filter->ssgetPreviewFilter(asked, paths);
        for (const ZrDbFullSubentPath& path : paths)
            highlight(path);
        return true;
    }
};
} // namespace

// Read when an enabler is constructed, so a change doesn't stop previews that already run.
int ZrSelectionPreviewEnabler::s_suppressed = 0;

ZrSelectionPreviewEnabler::ZrSelectionPreviewEnabler(ZrSelectionPreview* preview,
                                                     const ZrSelectionPreviewMode& mode, bool startsNow)
{
    // Answers from a script need no preview, except in an automation test. On this and the later
    // early returns m_preview stays null, which makes the other methods do nothing.
    if (s_suppressed ||
        (activity().scriptAnswers && !ZrCommandPreviewTestAutomation::IsInsideAutomationTest()))
        return;
    if (!preview || !preview->isPreviewingEnabled()) {
        if (!ZrDefaultSelectionPreview::takes(mode.selectionType()))
            return;
        // Owned by the enabler, unlike a preview that was passed in, which must outlive it.
        m_usual = std::make_unique<ZrDefaultSelectionPreview>();
        preview = m_usual.get();
        if (!preview->isPreviewingEnabled())
            return;
    }
    m_preview = preview;
    m_document.setDocToWatch(zrDocManagerPtr()->curDocument(), true);
    // A preview that already has a manager is in use by an outer enabler. This one then borrows
    // the manager and neither starts nor ends the preview itself.
    m_isFirst = !preview->m_manager;
    if (m_isFirst)
        preview->m_manager = std::make_unique<ZrSelectionPreviewManager>(*preview);
    // Saved before take() and the preview's own start can change them; the destructor gives them
    // back to the outer enabler.
    m_outerMode = manager()->mode;
    m_outerOptions = manager()->options;
    manager()->mode.take(mode);
    // Comes after the mode is set, so the override can already ask for the selection type and set
    // its options.
    if (m_isFirst)
        preview->startPreview();
    if (startsNow)
        startPreview();
}

ZrSelectionPreviewEnabler::~ZrSelectionPreviewEnabler()
{
    if (!m_preview)
        return;
    // Needs the manager, so it must run before the manager is deleted below. The same holds for
    // the preview's own endPreview().
    endPreview();
    if (m_isFirst) {
        m_preview->endPreview();
        m_preview->m_manager.reset();
    } else {
        manager()->mode = m_outerMode;
        manager()->options = m_outerOptions;
    }
}

ZrSelectionPreviewManager* ZrSelectionPreviewEnabler::manager() const
{
    return m_preview ? m_preview->m_manager.get() : nullptr;
}

void ZrSelectionPreviewEnabler::startPreview()
{
    // A second call does nothing, so a caller may start by hand even after startsNow.
    if (!m_preview || std::exchange(m_isStarted, true))
        return;
    PointerHighlight* const highlight = pointerHighlight();
    const bool isOutline = ZrDefaultSelectionPreview::takes(manager()->mode.selectionType());
    // Set only if the highlight wasn't suspended already. A nested enabler thus finds it
    // suspended, keeps false here and leaves it alone at its end; the outer one lifts it. The same
    // goes for isQuiet.
    m_suspendsRollover = highlight && !highlight->isSuspended && isOutline; // no place to click at
    m_quietsRollover =
        highlight && !highlight->isQuiet && !isOutline && manager()->options.suspendRolloverHighlighting();
    if (m_suspendsRollover || m_quietsRollover) {
        (m_suspendsRollover ? highlight->isSuspended : highlight->isQuiet) = true;
        highlightIsUnwanted.tell();
    } else if (manager()->options.previewStyle().styleTypeForOriginal() == ZrEdDragStyle::Deleted) {
        // Lasts until endPreview() resets it.
        m_pale.emplace(PaleObjects::UnderPointer);
    }
    manager()->start();
}

void ZrSelectionPreviewEnabler::endPreview()
{
    // Makes the call harmless when nothing was started or it has ended already, as when the
    // destructor follows an explicit end.
    if (!m_preview || !std::exchange(m_isStarted, false))
        return;
    // There is nothing left to restore in a closed document, but the manager must still be told of
    // the end.
    if (!m_document.isDestroyed())
        manager()->reset();
    manager()->end();
    m_pale.reset();
    // Not asked for once the document is gone. The exchanges below still clear both flags then,
    // since they run before the check for null.
    PointerHighlight* const highlight = m_document.isDestroyed() ? nullptr : pointerHighlight();
    if (std::exchange(m_suspendsRollover, false) && highlight)
        highlight->isSuspended = false;
    if (std::exchange(m_quietsRollover, false) && highlight) {
        highlight->isQuiet = false;
        highlightIsUnwanted.tell(); // it comes back with the next movement
    }
}

WhileDrawn ZrSelectionPreviewEnabler::follower() const
{
    int flags = 0, mask = 0;
    // flags and mask aren't used; what counts is whether the mode has any. Without them the caller
    // gets an empty function.
    if (!m_isStarted || !manager()->mode.getQueryFlags(flags, mask))
        return {};
    const LNSEL_TYP type = manager()->mode.selectionType();
    // The shape for a plain box: with LNSEL_WINDOW a drawn Box is followed as Inside, while a
    // drawn Crossing stays Crossing.
    const PickedWindow::Shape named = type == LNSEL_WINDOW     ? PickedWindow::Inside
                                      : type == LNSEL_CROSSING ? PickedWindow::Crossing
                                                               : PickedWindow::Box;
    // Holds this enabler by pointer, so it must not be called after the enabler is gone or its
    // preview has ended.
    return [this, named](PickedWindow::Shape drawn, const std::vector<ZrGePoint2d>& corners) {
        manager()->follow(drawn == PickedWindow::Box ? named : drawn, corners);
    };
}

// What a selection preview looks for, and how it shows what it finds.
#pragma once

#include <vector>

#include "database/ZrDbFullSubentPath.h"
#include "requests/ZrEdDragStyle.h"
#include "runtime/status.h"
#include "selected/selection_codes.h"

class SSet;

// Set by the preview when it starts.
class ZrSelectionPreviewOptions
{
public:
    // Of the objects in the drawing, and of the copies that the command has changed.
    const ZrEdDragStyle& previewStyle() const { return m_style; }
    void setPreviewStyle(const ZrEdDragStyle& style) { m_style = style; }

    // All at once; else each object is a selection of its own.
    bool processEntitiesAsGroup() const { return m_asGroup; }
    void setProcessEntitiesAsGroup(bool on) { m_asGroup = on; }
    // Also while the pointer stays on the same objects.
    bool processEachMouseMovement() const { return m_eachMovement; }
    void setProcessEachMouseMovement(bool on) { m_eachMovement = on; }
    // The same, but only where there are some.
    bool forceProcesswithSSet() const { return m_eachFind; }
    void setForceProcesswithSSet(bool on) { m_eachFind = on; }
    // What a click would take doesn't stand out as well.
    bool suspendRolloverHighlighting() const { return m_suspendsRollover; }
    void setSuspendRolloverHighlighting(bool on) { m_suspendsRollover = on; }
    // The command gets old polylines as light ones.
    bool convertOldStylePolylines() const { return m_convertsPolylines; }
    void setConvertOldStylePolylines(bool on) { m_convertsPolylines = on; }
    // Nothing is looked for: the place of the pointer alone counts.
    bool pointMode() const { return m_looksFor == Place; }
    void setPointMode(bool on) { look(on, Place); }
    // Nor does the pointer count: the command calls updatePreview.
    bool clientUpdateMode() const { return m_looksFor == Nothing; }
    void setClientUpdateMode(bool on) { look(on, Nothing); }
    // At once, before the pointer moves.
    bool forceInitialUpdateMode() const { return m_atOnce; }
    void setForceInitialUpdateMode(bool on) { m_atOnce = on; }
    // Objects hear when they come into the preview and leave it (ZrDbEntity::dragStatus).
    bool enableDragNotifications() const { return m_tellsObjects; }
    void setEnableDragNotifications(bool on) { m_tellsObjects = on; }

    // Objects that belong to the preview from the start, whatever the selection takes. What was set for one
    // of them stays when it is among the next ones.
    void getInitialPreviewEnts(ZrArray<ZrDbFullSubentPath>& paths) const;
    void setInitialPreviewEnts(const ZrArray<ZrDbFullSubentPath>& paths);
    // Shown as selected meanwhile; `highlighted`: it is so already, and its owner looks after that.
    // eBadArgument: it isn't one of them.
    Zorv::ErrorStatus setInitialHighlight(const ZrDbFullSubentPath& path, bool highlight, bool highlighted);

    struct InitialEntity {
        ZrDbFullSubentPath path;
        bool highlight = false, isHighlighted = false;
    };
    const std::vector<InitialEntity>& initialEntities() const { return m_initial; }

private:
    enum LooksFor { Objects, Place, Nothing };
    void look(bool on, LooksFor what)
    {
        if (on)
            m_looksFor = what;
        else if (m_looksFor == what)
            m_looksFor = Objects;
    }

    std::vector<InitialEntity> m_initial;
    ZrEdDragStyle m_style{ZrEdDragStyle::Normal, ZrEdDragStyle::Highlighted};
    LooksFor m_looksFor = Objects;
    bool m_asGroup = true, m_eachMovement = false, m_eachFind = false, m_suspendsRollover = true,
         m_convertsPolylines = false, m_atOnce = false, m_tellsObjects = true;
};

// What is being selected, and how.
class ZrSelectionPreviewMode
{
public:
    enum SelectionMode { AddUnlessShift, Add, Remove };

    ZrSelectionPreviewMode() = default;
    // `selected`: what the command has already, which stays the caller's; null: nothing.
    explicit ZrSelectionPreviewMode(LNSEL_TYP type, const SSet* selected = nullptr, bool allowsParts = true,
                                    bool inSpace = true)
        : m_type(type), m_allowsParts(allowsParts), m_inSpace(inSpace), m_selected(selected)
    {
    }
    // As the search itself will be made: QueryFlag and RejectBit.
    ZrSelectionPreviewMode(LNSEL_TYP type, const SSet* selected, SelectionMode mode, int queryFlags,
                           int rejectMask)
        : ZrSelectionPreviewMode(type, selected, false, false)
    {
        setQueryFlags(mode, queryFlags, rejectMask);
    }
    static ZrSelectionPreviewMode singlePick(); // as ZrEntitySelector::pickEntity looks for an object

    LNSEL_TYP selectionType() const { return m_type; }
    void setSelectionType(LNSEL_TYP type) { m_type = type; }
    const SSet* runningSelectionSet() const { return m_selected; }
    void setQueryFlags(SelectionMode mode, int queryFlags, int rejectMask);
    // As keys and settings are now. False: the answer leaves the selection.
    bool getQueryFlags(int& queryFlags, int& rejectMask) const;

    // What the other one leaves open stays as it is.
    void take(const ZrSelectionPreviewMode& other);

private:
    LNSEL_TYP m_type = LNSEL_NONE;
    SelectionMode m_mode = Add;
    int m_queryFlags = QueryFlag::TopLevel, m_rejectMask = RejectBit::ForEditing;
    bool m_allowsParts = true, m_inSpace = true;
    bool m_areFlagsSet = false;
    const SSet* m_selected = nullptr;
};

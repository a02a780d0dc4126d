// Marks what a window, polygon or fence would select while the user draws it. It follows the pointer when
// that rests for a moment, and changes only what is different by then.
#pragma once

#include <map>
#include <vector>

#include "application/document_region.h"
#include "input/CZrGetUserInput.h"
#include "regeneration/highlight.h"
#include "selection/ZrQueryEntity.h"

class ZrRolloverHighlightingEngine;

class SelectionPreview
{
public:
    // As the search will be made. Where the answer leaves the selection there is nothing to mark.
    SelectionPreview(const SSet& selected, bool adds, int queryFlags, int rejectMask);
    ~SelectionPreview();
    SelectionPreview(const SelectionPreview&) = delete;
    SelectionPreview& operator=(const SelectionPreview&) = delete;

    // For whoever draws the window; null when nothing is to be marked. A box selects by its direction, unless
    // the user has named a shape.
    WhileDrawn follower(PickedWindow::Shape named = PickedWindow::Box);

private:
    bool isWanted() const;
    void follow(PickedWindow::Shape shape, const std::vector<ZrGePoint2d>& corners);
    static bool timerIsDue(void* preview, unsigned long long id);
    void update();
    SSet& search();
    using Part = std::tuple<ZrDbObjectId, ZrDb::SubentType, long long>; // all of the object: 0, 0
    void mark(const std::map<Part, ZrDbFullSubentPath>& paths);

    const SSet& m_selected;
    const bool m_adds;
    const int m_flags, m_mask;
    DestroyedDocWatcher m_document;
    ZrRolloverHighlightingEngine* const m_rollover; // it keeps quiet meanwhile
    ZrQueryEntity m_query;
    PickedWindow::Shape m_shape = PickedWindow::Box;
    std::vector<ZrGePoint2d> m_corners;
    std::map<Part, MarkedPath> m_marked;
    unsigned long long m_timer = 0; // 0: doesn't run
};

#pragma once

#include <memory>

class ZrViewport;
struct DisplayRect;
struct ViewState;

// Objects are found by their lines, and these end where the viewport's sheet does. While this lives, the
// sheet of the current viewport reaches as far as the area: where that lies too far from the view, the view
// goes there. With SELECTIONOFFSCREEN 0 all stays as it is.
class ReachingSheet
{
public:
    explicit ReachingSheet(DisplayRect area);
    ~ReachingSheet();
    ReachingSheet(const ReachingSheet&) = delete;
    ReachingSheet& operator=(const ReachingSheet&) = delete;

private:
    DisplayRect widestSheet() const;
    void goTo(const DisplayRect& area);
    void show(const ViewState& state);

    ZrViewport& m_viewport;
    std::unique_ptr<const ViewState> m_before;
};

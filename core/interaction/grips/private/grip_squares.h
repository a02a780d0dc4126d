// All grips of a document, as one drawable.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "transients/ZrTransient.h"

struct grip;
struct gripee;

int gripSize();  // half a square, in pixels
int gripReach(); // how near the pointer has to come, which a finger can't as well

// Plain squares of those that are cold, as long as nothing else is seen there. Thousands stay as they are
// while one of them is pointed at.
class ColdSquares : public ZrTransient
{
public:
    explicit ColdSquares(const std::vector<std::unique_ptr<grip>>& grips) : m_grips(grips) {}

protected:
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    const std::vector<std::unique_ptr<grip>>& m_grips;
};

class GripSquares : public ZrTransient
{
public:
    explicit GripSquares(const std::vector<std::unique_ptr<grip>>& grips) : m_grips(grips), m_cold(grips) {}

    void show();
    void refresh(); // some are hot now, or cold again
    void hide();
    bool areShown() const { return m_isShown; }
    // Figures of hot ones that go along while they are dragged; none: nothing is dragged.
    void goAlong(const std::optional<ZrGePoint3d>& place);

protected:
    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override;
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    bool goesAlong(const grip& place, const gripee& owner) const;

    const std::vector<std::unique_ptr<grip>>& m_grips;
    ColdSquares m_cold;
    bool m_isShown = false;
    std::optional<ZrGePoint3d> m_pointer;
};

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

class GripSquares : public ZrTransient
{
public:
    explicit GripSquares(const std::vector<std::unique_ptr<grip>>& grips) : m_grips(grips) {}

    void show();
    void refresh(); // they look different
    void hide();
    bool areShown() const { return m_isShown; }
    // Figures of hot ones that go along while they are dragged; none: nothing is dragged.
    void goAlong(const std::optional<ZrGePoint3d>& place);

protected:
    bool subWorldDraw(ZrGiWorldDraw* draw) override;
    void subViewportDraw(ZrGiViewportDraw* draw) override;

private:
    bool goesAlong(const grip& place, const gripee& owner) const;

    const std::vector<std::unique_ptr<grip>>& m_grips;
    bool m_isShown = false;
    std::optional<ZrGePoint3d> m_pointer;
};

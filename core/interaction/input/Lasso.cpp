/*
 * Follows the pointer while its button is down and decides when a press becomes a lasso. Each
 * place is kept twice, as a local point and as the pixel it had when it was added. The constructor
 * marks the document's input as drawing a lasso, follow gathers points until the button is
 * released, and the destructor puts the mark back.
 */
#include "input/private/Lasso.h"

#include <climits>
#include <cmath>
#include <cwchar>

#include "application/say.h"
#include "database/classic_print.h"
#include "geometry/curves3d.h"
#include "input/message_names.h"
#include "pal/clock.h"
#include "requests/DocumentInput.h"
#include "requests/DrawingView.h"
#include "runtime/ZrPoint.h"
#include "settings/configuration_start.h"
#include "variables/system_variables.h"
#include "viewports/view_transforms.h"

namespace
{
// As the user has set it for his hand, or as it suits most.
int setting(const wchar_t* name, int usual)
{
    // A missing text, one that isn't a number, zero, a negative or a value too large for an int
    // gives the usual one.
    const wchar_t* const text = egetenv(name);
    const long value = text ? std::wcstol(text, nullptr, 10) : 0;
    return value > 0 && value < INT_MAX ? static_cast<int>(value) : usual;
}

ZrPoint<int> pixel(const ZrGePoint3d& local)
{
    ZrPoint<int> place;
    localToPixel(local.data(), &place.x, &place.y);
    return place;
}

double wayBetween(const ZrGePoint3d& a, const ZrGePoint3d& b) // in pixels
{
    const ZrPoint<int> from = pixel(a), to = pixel(b);
    return std::hypot(from.x - to.x, from.y - to.y);
}
} // namespace

int pixelsBetween(const ZrGePoint3d& a, const ZrGePoint3d& b)
{
    const ZrPoint<int> from = pixel(a), to = pixel(b);
    // The longer of the two axes counts: 3 across and 4 down make 4 here, but 5 in wayBetween.
    return std::max(std::abs(from.x - to.x), std::abs(from.y - to.y));
}

PickedWindow::Shape nextLassoShape(PickedWindow::Shape shape)
{
    return shape == PickedWindow::Inside  ? PickedWindow::Fence
           : shape == PickedWindow::Fence ? PickedWindow::Crossing
                                          : PickedWindow::Inside;
}

void tellLassoShape(PickedWindow::Shape shape)
{
    const unsigned name = shape == PickedWindow::Fence      ? Message::WayFence
                          : shape == PickedWindow::Crossing ? Message::WayCrossing
                                                            : Message::WayWindow;
    say(Message::LassoShape, rcCoreMsg(name));
}

bool zredIsLassoSelectionActive()
{
    return documentInput() && documentInput()->lassoIsDrawn;
}

Lasso::Lasso(const ZrGePoint3d& first, bool isFence)
    : m_isInAnother(std::exchange(documentInput()->lassoIsDrawn, true)), m_isFence(isFence),
      m_start(zr::clockNow())
{
    add(first);
}

Lasso::~Lasso()
{
    // A lasso inside another one leaves the outer one's mark standing.
    if (DocumentInput* const input = documentInput())
        input->lassoIsDrawn = m_isInAnother;
}

bool Lasso::mayBegin()
{
    constexpr int lasso = 0x4, never = 0x8000; // of PICKAUTO
    return isPressed() && (getSysVarInt(L"PICKAUTO") & (lasso | never)) == lasso;
}

void Lasso::follow(const ZrGePoint3d& point)
{
    const int step = setting(L"LassoDistanceThreshold", 4); // pixels
    const bool isReleased = !isPressed() && !m_isOver;
    // Clears the document's mark and sets m_isOver to true in one go, so that a release is handled
    // once.
    if (isReleased)
        m_isOver = !(documentInput()->lassoIsDrawn = false);
    if (isReleased && m_isDrawn) // it ends where the button does
        add(point);
    if (m_isOver || wayBetween(m_way.back(), point) < step)
        return;
    // Once drawn, it stays so. A pointer at rest doesn't get here, so even a long press needs a
    // move of one step to begin.
    m_isDrawn |= begins(point);
    add(point);
}

void Lasso::add(const ZrGePoint3d& point)
{
    const ZrPoint<int> place = pixel(point);
    m_way.push_back(point);
    m_hand.emplace_back(place.x, place.y, 0);
}

bool Lasso::isStraight() const
{
    constexpr double bow = 0.125; // of its length: so far a quick hand strays
    const ZrGeLineSeg3d straight(m_hand.front(), m_hand.back());
    // A way of 100 pixels from end to end may stray 12.5 to either side.
    const double most = bow * straight.length();
    return std::ranges::all_of(m_hand,
                               [&](const ZrGePoint3d& point) { return straight.distanceTo(point) <= most; });
}

// A long press draws at once.
bool Lasso::begins(const ZrGePoint3d& point) const
{
    const auto shortest = static_cast<std::uint64_t>(setting(L"LassoTimeThreshold", 200)); // milliseconds
    const auto longEnough = static_cast<std::uint64_t>(setting(L"LassoTimeTrigger", 500));
    const int farEnough = setting(L"LassoDistanceTrigger", 16); // pixels
    const std::uint64_t time = zr::clockNow() - m_start;
    // With the usual values, 20 pixels after 150 ms begin a fence but no window; after 200 ms they
    // begin both, and from 500 ms on the distance from the start no longer matters.
    return time >= longEnough ||
           ((m_isFence || time >= shortest) && wayBetween(m_way.front(), point) >= farEnough);
}

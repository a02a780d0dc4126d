/*
 * Runs a request for input inside the drag engine, so that an entity can be drawn while the user
 * is still choosing. The engine calls Sampler for input and Drawer for the picture, and both only
 * pass on to the caller's functions. Without an engine the request is made directly.
 */
#include "jigs/entity_drag.h"

#include "database/ZrDbEntity.h"
#include "dragging/dragger.h"
#include "dragging/ZrDragger.h"
#include "dragging/ZrEdDraggerManager.h"

namespace
{
class Sampler : public ZrEdDraggerCallback
{
public:
    explicit Sampler(const std::function<int()>& ask) : m_ask(ask) {}

private:
    ZrEdJig::DragStatus subSample(const ZrEdDragger*, ZrGePoint3d&) override
    {
        return static_cast<ZrEdJig::DragStatus>(m_ask());
    }
    // Only a reference: the caller's function has to outlive the drag, which it does, as start
    // returns before askWithPreview.
    const std::function<int()>& m_ask;
};

class Drawer : public ZrDragCallbackVoid
{
public:
    explicit Drawer(const std::function<std::unique_ptr<ZrDbEntity>()>& make) : m_make(make) {}
    void docallback() const override
    {
        // Built anew for each drawing and deleted right after it. Null draws nothing.
        if (const std::unique_ptr<ZrDbEntity> entity = m_make())
            curDragger()->subDrawEntity(entity.get(), 0, false);
    }

private:
    const std::function<std::unique_ptr<ZrDbEntity>()>& m_make;
};
} // namespace

int askWithPreview(const std::function<int()>& ask, const std::function<std::unique_ptr<ZrDbEntity>()>& make)
{
    ZrDragger* const engine = curDragger();
    if (!engine)
        return ask(); // nobody looks at the drawing
    Sampler sampler(ask);
    const Drawer draw(make);
    return engine->start(DragFlag::DrawnByCallback, &draw, nullptr, &sampler, false, nullptr, nullptr);
}

int askWithMovedPreview(const std::function<int()>& ask,
                        const std::function<std::unique_ptr<ZrDbEntity>()>& make,
                        const std::function<std::optional<ZrGeMatrix3d>()>& place)
{
    // The place is asked for after the input, so that it reflects what was just read. The engine
    // is looked up again because this also runs without one.
    const auto askAndFollow = [&] {
        const int status = ask();
        const std::optional<ZrGeMatrix3d> now = place();
        if (ZrDragger* const engine = curDragger())
            engine->setDrugmovePlace(now ? &*now : nullptr);
        return status;
    };
    return askWithPreview(askAndFollow, make);
}

// Views that glide to where a command wants them, for people who watch.
#include "application/current_drawing.h"
#include "display/ZrDisplay.h"
#include "graphics/window.h"
#include "pal/clock.h"
#include "support/Drafting.h"
#include "viewports/viewport_reactors.h"
#include "viewports/ZrViewport.h"

#include <set>

namespace
{
// Somebody who looks at the window of the drawing in front.
class Watcher : public VrelFrameSink
{
public:
    // Fetches the sink that was there before taking its place, so that pictures can be passed on
    // and the destructor can put it back.
    Watcher() : m_window(ZrDisplay::curDisplay()->nativeWindow()), m_screen(vrelFrameSink(m_window))
    {
        vrelSetFrameSink(m_window, this);
    }
    ~Watcher() override { vrelSetFrameSink(m_window, m_screen); }

    // Pictures are told apart by their hash, so one that is shown twice counts once. Calling this
    // just before a command drops what earlier commands showed.
    int takePictures() // that differ from each other, since the last call
    {
        const auto count = static_cast<int>(m_seen.size());
        m_seen.clear();
        return count;
    }

private:
    // Hashes the whole buffer and not just the changed rectangles, because the number has to stand
    // for the complete picture. The stride counts pixels here, not bytes.
    void present(const std::uint32_t* pixels, int width, int height, int stride, const PixelRect* changed,
                 int count) override
    {
        m_screen->present(pixels, width, height, stride, changed, count);
        m_last = 0;
        for (int i = 0; i < stride * height; ++i)
            m_last = m_last * 31 + pixels[i];
    }
    // Counts the picture presented last. Those replaced before they were shown do not enter the
    // set.
    bool showNow() override
    {
        m_seen.insert(m_last);
        return true;
    }

    // Stays in front of m_screen: members are initialised in the order of their declaration, and
    // the sink is looked up with this window.
    void* const m_window;
    VrelFrameSink* const m_screen;
    std::size_t m_last = 0;
    std::set<std::size_t> m_seen;
};

struct StepCounter : ZrEdViewFinalChangeReactor {
    // Listens from construction to destruction, so the manager keeps no pointer to a counter that
    // is gone.
    StepCounter() { ZrEdViewFinalChangeManager::instance().addReactor(this); }
    ~StepCounter() override { ZrEdViewFinalChangeManager::instance().removeReactor(this); }
    void ViewTransitionInBetween() override { ++steps; }
    int steps = 0;
};

class ViewTransitions : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("UCSICON\nOFF\nBOX\n0,0,0\n4,2,0\n3\nLINE\n-5,-5\n9,7\n\nZOOM\nC\n0,0\n20\n");
    }
};
} // namespace

TEST_F(ViewTransitions, ShowTheWayForAsLongAsTheUserWants)
{
    Watcher watcher;
    const StepCounter counter;
    set(L"VTENABLE", 3);
    set(L"VTDURATION", 300);
    // Time by the program's own clock, in milliseconds, from before the command is typed until
    // type returns.
    const auto timeOf = [&](const char* command) {
        const std::uint64_t begin = zr::clockNow();
        type(command);
        return static_cast<int>(zr::clockNow() - begin);
    };
    // A change of scale, a long way across the drawing and a turn in space should all take the 300
    // milliseconds set above.
    for (const char* const command : {"ZOOM\nC\n1,1\n5\n", "ZOOM\nC\n50,50\n3\n", "-VIEW\nSWISO\n"}) {
        watcher.takePictures();
        EXPECT_NEAR(timeOf(command), 300, 40) << command;
        EXPECT_GT(watcher.takePictures(), 5) << command;
    }
    EXPECT_GT(counter.steps, 5) << "applications hear of each";
    type("VSCURRENT\nConceptual\n");
    watcher.takePictures();
    type("-VIEW\nNEISO\n");
    EXPECT_GT(watcher.takePictures(), 5) << "with faces";
    const Imvel::Image glided = picture();
    set(L"VTENABLE", 1);
    // Goes back first, so that the next command makes the same turn as the glide before and both
    // must end in the same picture.
    type("-VIEW\nSWISO\n");
    watcher.takePictures();
    EXPECT_EQ(timeOf("-VIEW\nNEISO\n"), 0) << "only pan and zoom";
    const Imvel::Image jumped = picture();
    for (int y = 0; y < glided.height(); ++y)
        ASSERT_TRUE(std::equal(glided.row(y), glided.row(y) + glided.width(), jumped.row(y))) << y;
    set(L"VTENABLE", 3);
    type("(command \"_ZOOM\" \"2x\")\n");
    EXPECT_LE(watcher.takePictures(), 2) << "programs are in a hurry";
}

TEST_F(ViewTransitions, NobodyWaitsWhereNobodyWatches)
{
    set(L"VTENABLE", 3);
    // There is no Watcher in this test, so the command has to jump to its view although
    // transitions are switched on. That the clock has not moved at all shows that nothing waited.
    const std::uint64_t begin = zr::clockNow();
    type("ZOOM\nC\n1,1\n5\n");
    EXPECT_EQ(zr::clockNow(), begin);
}

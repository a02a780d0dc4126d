// Styles have the last word on how objects look in a viewport.
#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiStylizer.h"
#include "support/seen_colours.h"
#include "viewports/ZrViewport.h"

namespace
{
class Paint : public ZrGiStyleEngine
{
public:
    explicit Paint(short colour, Zorv::ErrorStatus answer = Zorv::eOk) : m_colour(colour), m_answer(answer) {}

    // The colour doubles as the answer: an engine of colour 0 refuses to be activated.
    bool activate(ZrGiContext*) override { return m_colour; }
    Zorv::ErrorStatus updateViewportStyles(const ZrArray<int>& numbers, const ZrArray<ZrDbObjectId>&,
                                           const wchar_t*) override
    {
        // Holds the number from the latest call, not a sum.
        viewports = numbers.length();
        return Zorv::eOk;
    }
    Zorv::ErrorStatus setupStylesForEntity(int, ZrGiStyleAttributes& attributes, const ZrGiDrawableTraits&,
                                           const ZrDbObjectId& layer) override
    {
        EXPECT_FALSE(layer.isNull());
        plotStyle = attributes.plotStyle;
        // The colour is set even when the answer is an error, which lets a test see whether the
        // stylizer keeps or drops it.
        attributes.color = ZrCmEntityColor::fromIndex(m_colour);
        return m_answer;
    }
    // Also the colour, so that the scale tells which engine was asked.
    float getLinetypeScaleForViewport(int) override { return m_colour; }

    int viewports = 0;
    ZrDbObjectId plotStyle;

private:
    short m_colour;
    Zorv::ErrorStatus m_answer;
};
} // namespace

class Styles : public DrawnObjects
{
};

TEST_F(Styles, ChangeColoursUntilTheyAreTakenAway)
{
    type("LINE 1,1 9,1 \n");
    EXPECT_EQ(colourAt(5, 1), Seen::white);
    Paint red(1), green(3), fails(5, Zorv::eNull), refuses(0), elsewhere(5, Zorv::eNotApplicable);
    // Declared after the engines, and so destroyed before them: the stylizer holds plain pointers
    // to them.
    std::unique_ptr<ZrGiSEngineStackNotifier> inForce;
    const auto install = [&](std::initializer_list<Paint*> engines) {
        auto stylizer = std::make_unique<ZrGiStylizer>();
        for (Paint* const each : engines)
            stylizer->pushEngine(each);
        // The engine pushed last decides: for red and green the scale is 3. This is asked here
        // because the stylizer is moved away below.
        EXPECT_EQ(stylizer->getLinetypeScaleForViewport(2),
                  engines.size() ? (*(engines.end() - 1))->getLinetypeScaleForViewport(2) : 1);
        inApplication([&] {
            // The old notifier has to go first. Assignment alone would build the new one while the
            // old was still in force, and end the old one after it.
            inForce.reset();
            inForce = std::make_unique<ZrGiSEngineStackNotifier>(regenContext(), std::move(stylizer));
        });
        type("REGENALL\n");
        return colourAt(5, 1);
    };
    EXPECT_EQ(install({&red, &green}), Seen::green);
    EXPECT_EQ(green.viewports, 1);
    EXPECT_EQ(install({&green, &red}), Seen::red);
    EXPECT_EQ(install({&green, &fails}), Seen::white); // as the object itself has it
    // Unlike eNull, the answer eNotApplicable does not undo the colour: blue, index 5, stays.
    EXPECT_EQ(install({&green, &elsewhere}), Seen::blue);
    // One engine that refuses costs the others their effect too: the line is white, not green.
    EXPECT_EQ(install({&green, &refuses}), Seen::white);
    // The same green engine works again, so the earlier refusal has left nothing behind.
    EXPECT_EQ(install({&green}), Seen::green);
    inApplication([&] { inForce.reset(); });
    type("REGENALL\n");
    EXPECT_EQ(colourAt(5, 1), Seen::white);
}

// Drawings name plot styles, or take them from colours.
TEST_F(Styles, AreToldThePlotStyleOfTheLayer)
{
    type("LINE 1,1 9,1 \n");
    Paint paint(1);
    std::unique_ptr<ZrGiSEngineStackNotifier> inForce;
    ZrDbObjectId style;
    inCommand([&] {
        style = curDwg->plotStyleNameDictionaryId(); // any object will do
        ZrDbObjectPointer<ZrDbLayerTableRecord>(curDwg->clayer(), ZrDb::kForWrite)->setPlotStyleName(style);
        auto stylizer = std::make_unique<ZrGiStylizer>();
        stylizer->pushEngine(&paint);
        inForce = std::make_unique<ZrGiSEngineStackNotifier>(regenContext(), std::move(stylizer));
    });
    for (const short fromColours : {short(0), short(1)}) {
        // The regeneration that follows asks the engine again, which overwrites the plot style
        // noted in the round before.
        inCommand([&] { activeHeader()->setPlotStyleMode(fromColours); });
        type("REGENALL\n");
        // With mode 0 the engine is told the style of the layer; with mode 1 colours decide, and
        // the id is null.
        EXPECT_EQ(paint.plotStyle, fromColours ? ZrDbObjectId() : style);
    }
    inApplication([&] { inForce.reset(); });
}

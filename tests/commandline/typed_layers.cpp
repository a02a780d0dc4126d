/*
 * Builds layer commands as text, the way a palette would type them, and looks at both the text and
 * its effect on a drawing. Each test starts with a new drawing that has layers A, B and C. A piper
 * collects commands, which are then sent at once or moved to a queue that is shared by the pipers
 * and can be blocked. Names that can't be typed safely as answers must lead to no command, since a
 * line break in one would end the answer and start something else.
 */
#include "support/Drafting.h"

#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "gi/colour.h"
#include "modules/commands/ZrApCommandPiper.h"

class LayerPalette : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        newDrawing();
        type("-LAYER\nNEW\nA,B,C\n\n");
        // The queue is static and outlives a test, so remains of an earlier one are thrown away.
        ZrApCommandPiper::queueClear();
    }

    // Builds and sends within the application, then lets the typed text run. The plain prompt at
    // the end shows that the answers fitted the command's questions: with one too few it would
    // still be asking.
    void send(const std::function<void(ZrApCommandPiper&)>& action)
    {
        inApplication([&] {
            ZrApCommandPiper layers;
            action(layers);
            EXPECT_TRUE(layers.send());
            EXPECT_TRUE(layers.commands().empty());
        });
        type("");
        EXPECT_EQ(prompt(), "Command: ");
    }

    ZrDbObjectId id(const wchar_t* name)
    {
        ZrDbObjectId id;
        // If there is no such layer, the id stays null, which the test of renaming relies on.
        SymUtil::getSymbolId(SymUtil::kLayer, name, id, database());
        return id;
    }
    const ZrDbLayerTableRecord& layer(const wchar_t* name)
    {
        return *ZrDbObjectPointer<ZrDbLayerTableRecord>(id(name)).object();
    }
};

TEST_F(LayerPalette, ChangesLayersByTyping)
{
    // The empty name is skipped and must not be typed, because an empty answer would end the list
    // before B.
    send([](auto& layers) { layers.layerOn(false, {L"A", L"", L"B"}); });
    EXPECT_TRUE(layer(L"A").isOff() && layer(L"B").isOff() && !layer(L"C").isOff());
    send([](auto& layers) { layers.layerColor(ZrCmColor::fromIndex(3), {L"A"}); });
    EXPECT_EQ(layer(L"A").color().colorIndex(), 3);
    send([](auto& layers) { layers.layerCurrent(L"B"); });
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "B");
    EXPECT_TRUE(layer(L"A").isOff() && layer(L"B").isOff()); // neither changes that
    send([](auto& layers) { layers.layerLineWeight(ZrDb::kWidth050, {L"C"}); });
    EXPECT_EQ(layer(L"C").lineWeight(), ZrDb::kWidth050);
    // Just the first line of a description is kept, so A gets "old". The call after it, with
    // false, replaces the text of C instead of adding to it.
    send([](auto& layers) { layers.layerDescription(L"old\nlines", true, {L"A", L"C"}); });
    send([](auto& layers) { layers.layerDescription(L"new", false, {L"C"}); });
    EXPECT_EQ(layer(L"A").description(), L"old");
    EXPECT_EQ(layer(L"C").description(), L"new");
    // The new name comes first, then the old one. The blank in "D E" must not end the answer.
    send([](auto& layers) { layers.layerRename(L"D E", L"C"); });
    EXPECT_FALSE(id(L"D E").isNull());
    send([](auto& layers) { layers.layerFrozen(true, {L"D E"}, {}); });
    EXPECT_TRUE(layer(L"D E").isFrozen());
    // "O" fits both ON and OFF, so the command asks again. The answers below finish it.
    type("-LAYER\nO\n"); // what palettes type isn't offered
    EXPECT_EQ(prompt(), "ON or OFF? ");
    type("ON\n*\n\n");
}

TEST_F(LayerPalette, TypesNothingThatANameWouldAdd)
{
    ZrApCommandPiper layers;
    layers.layerNew(L"A\nERASE");
    EXPECT_TRUE(layers.commands().empty());
    // One bad name refuses the whole call, A included, rather than changing some of the layers.
    layers.layerOn(true, {L"A", L"B\x03"});
    EXPECT_TRUE(layers.commands().empty());
    layers.layerOn(true, {L"A"});
    // A is built properly first, so that there is something which the unknown viewport type can
    // clear.
    layers.vplayerFrozen(true, static_cast<ZrApCommandPiper::VPType>(7), {L"A"}, {});
    EXPECT_TRUE(layers.commands().empty()) << "what was built before is gone";
    // With nothing but empty names no layer is left, so there is nothing to send.
    layers.layerOn(true, {L"", L""});
    EXPECT_FALSE(layers.send());
    EXPECT_FALSE(layers.layerColor(ZrCmColor::fromIndex(256), {L"A"}));
    EXPECT_FALSE(layers.send());
}

// Answers stand on lines of their own.
TEST_F(LayerPalette, SpellsFiltersAndOverrides)
{
    using Action = void (*)(ZrApCommandPiper&);
    // Filter names are put in quotes and layer names follow an equals sign, several of them joined
    // by commas. An empty line ends a list or the command. Replacing a group is typed as making a
    // new one of the same name, with "_Yes" to the question that follows.
    const struct {
        Action build;
        const wchar_t* text;
    } cases[] = {
        {[](auto& p) {
             p.layerMerge(L"T", {L"A", L"", L"B"});
         },
         L"_.-LAYMRG\n_Name\nA\n_Name\nB\n\n_Name\nT\n_y\n"},
        {[](auto& p) { p.layerFilterNewProperty(L"F", L"", L"P"); },
         L"'_.-LAYER\n_Filter\n_New\n_Property\n\"P\"\n\"\"\n\"F\"\n\n"},
        {[](auto& p) { p.layerFilterNewGroup(L"F", L""); },
         L"'_.-LAYER\n_Filter\n_New\n_Group\n\n\n\"F\"\n\n"},
        {[](auto& p) { p.layerFilterEditGroupReplace(L"F", L"", {L"A"}); },
         L"'_.-LAYER\n_Filter\n_New\n_Group\n\n=A\n\"F\"\n_Yes\n\n"},
        {[](auto& p) { p.layerFilterEditNested(L"F", {L"A"}); },
         L"'_.-LAYER\n_Filter\n_Edit\n\"F\"\n_Nested\n=A\n\n"},
        {[](auto& p) {
             p.vplayerFrozen(true, p.kOtherViewports, {L"A", L"B"}, {});
         },
         L"'_.VPLAYER\n_Freeze\n=A,B\n_eXcept\n\n"},
        {[](auto& p) { p.vplayerRemoveOverrides(L"LineWeight", true, {L"A"}); },
         L"'_.VPLAYER\n_RemoveOverrides\n_Lweight\n=A\n_All\n\n"},
    };
    for (const auto& [build, text] : cases) {
        // A new piper for each case, so that the single command found is the one just built.
        ZrApCommandPiper piper;
        build(piper);
        ASSERT_EQ(piper.commands().size(), 1u);
        EXPECT_EQ(piper.commands()[0].text, text);
    }
    ZrCmColor colour;
    colour.setRGB(255, 128, 0);
    ZrApCommandPiper piper;
    piper.vplayerColor(colour, false, {L"A"});
    // A colour given by its parts is typed as "_t" and the three numbers, and false means the
    // current viewport instead of "_All".
    EXPECT_EQ(piper.commands()[0].text, L"'_.VPLAYER\n_Color\n_t\n255,128,0\n=A\n_Current\n\n");
}

TEST_F(LayerPalette, LetsCommandsWait)
{
    // Names and ids describe the same layers. The names are typed, and the ids let the queue
    // notice a layer that has been erased in the meantime.
    const auto queue = [](const ZrApCommandPiper::Names& names, const ZrDbObjectIdArray& layers) {
        ZrApCommandPiper piper(7);
        piper.layerFrozen(true, names, layers);
        piper.transferCommandsToQueue();
    };
    inApplication([&] {
        ZrApCommandPiper::setBlockingCommands(1);
        queue({L"A"}, {id(L"A")});
        queue({L"B"}, {id(L"B")});
        // While commands are blocked, sending leaves both in the queue.
        ZrApCommandPiper::queueSend();
        EXPECT_EQ(ZrApCommandPiper::queueCount(), 2);
        // B goes while its command waits, so the second queueSend may type just the one for A.
        ZrDbObjectPointer<ZrDbLayerTableRecord>(id(L"B"), ZrDb::kForWrite)->erase();
        ZrApCommandPiper::setBlockingCommands(0);
        ZrApCommandPiper::queueSend();
    });
    type("");
    EXPECT_TRUE(layer(L"A").isFrozen());
    EXPECT_FALSE(hasSaid("No layer has that name")); // the other one was dropped

    // 7 is the number the pipers above were made with. An unknown number changes nothing, the
    // right one is taken out and found once, and after that updates are no longer skipped.
    EXPECT_FALSE(ZrApCommandPiper::commandWillStart(3));
    EXPECT_TRUE(ZrApCommandPiper::skipUpdate()); // it is seen, but stays
    EXPECT_TRUE(ZrApCommandPiper::commandWillStart(7));
    EXPECT_FALSE(ZrApCommandPiper::commandWillStart(7));
    EXPECT_FALSE(ZrApCommandPiper::skipUpdate());
}

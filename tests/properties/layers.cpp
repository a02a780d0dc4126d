/*
 * Checks -LAYER and the commands, dialogs and services around it. Scripts are typed into a
 * drawing, and results are read from layer records, system variables, messages and rendered
 * pictures. Many steps build on the layers left by the step before, above all on which one is
 * current, since that can't be frozen. Some tests register listeners or a dialog host for a while
 * and take them off again, and one saves the drawing to read its filters from the file.
 */
#include "support/Drafting.h"
#include "support/own_home.h"

#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbSpace.h"
#include "database/ZrLyLayerFilter.h"
#include "hostui/picker_dialogs.h"
#include "modules/properties/layer_services.h"
#include "pal/messages.h"
#include "properties/layer_command.h"
#include "properties/layer_names.h"
#include "properties/ZrDbModificationPE.h"
#include "registry/command_registry.h"
#include "registry/ZrEdCommand.h"
#include "runtime/utf8.h"

#include <set>
#include <sstream>

class Layers : public Drafting
{
protected:
    // "a 5 off locked", or nothing when there is no such layer.
    std::string layer(const wchar_t* name)
    {
        // For an unknown name no record can be opened through this id, which leads to the empty
        // text.
        ZrDbObjectId id;
        SymUtil::getSymbolId(SymUtil::kLayer, name, id, database());
        const ZrDbObjectPointer<ZrDbLayerTableRecord> record(id);
        if (!record)
            return "";
        std::string text = std::to_string(record->color().colorIndex());
        text += record->isOff() ? " off" : "";
        text += record->isFrozen() ? " frozen" : "";
        text += record->isLocked() ? " locked" : "";
        // Weights are hundredths of a millimetre. The special values, such as the default, are
        // negative and stay out of the text.
        if (record->lineWeight() > 0)
            text += " " + std::to_string(record->lineWeight());
        return text;
    }
};

TEST_F(Layers, AreMadeAndChangedByTyping)
{
    newDrawing();
    // The rows run in one drawing, each on the result of the one before. A negative color also
    // turns a layer off, and a positive one turns it on again. Freezing 0 and a touches only a, as
    // 0 is current. A weight of 0.31 goes to the nearest step, 30. In the row with CR, a is copied
    // to c, b becomes old and c takes the name b, so b then shows the values of a.
    const struct {
        const char* typed;
        const char* a;
        const char* b;
    } cases[] = {
        {"N\na,,b\n", "7", "7"},
        {"C\n-1\na\n", "1 off", "7"},
        {"C\n5\na\n", "5", "7"},
        {"F\n0,a\n", "5 frozen", "7"},
        {"T\n*\n", "5", "7"},
        {"LO\na,b\n", "5 locked", "7 locked"},
        {"U\n*\nOFF\nb\n", "5", "7 off"},
        {"ON\n\nS\nb\n", "5", "7"},
        {"LW\n0.31\na\n", "5 30", "7"},
        {"F\nb\n", "5 30", "7"}, // the current one
        {"CR\na\nc\n\nR\nb\nold\nR\nc\nb\n", "5 30", "5 30"},
        {"S\n0\nD\n", "5 30", "5 30"},
    };
    for (const auto& [typed, a, b] : cases) {
        type(std::string("-LAYER\n") + typed + "\n");
        cancel();
        EXPECT_EQ(layer(L"a"), a) << typed;
        EXPECT_EQ(layer(L"b"), b) << typed;
    }
    // Giving a color turns on both layers that were off, and the message counts them.
    type("-LAYER\nOFF\na,b\nC\n3\n*\n\n");
    EXPECT_TRUE(hasSaid("are on now, with their new color: 2"));
}

TEST_F(Layers, ColorsOfNewObjectsAreAskedForUntilTheyExist)
{
    // Neither the unknown name nor 300 is a color, so the question comes again until T leads to a
    // true color.
    type("-COLOR\nnone\n300\nT\n1,2,3\n");
    EXPECT_EQ(variable<std::string>(L"CECOLOR"), "RGB:1,2,3");
    type("-COLOR\nByLayer\n");
    EXPECT_EQ(variable<std::string>(L"CECOLOR"), "BYLAYER");
}

TEST_F(Layers, AreNamedByTheirObjects)
{
    newDrawing();
    type("-LAYER\nM\na\n\nLINE 1,1 5,1 \n-LAYER\nM\nb\n\nLINE 1,2 5,2 \n");
    // An empty answer instead of a name lets an object be picked; the line at 3,1 lies on a.
    type("-LAYER\nS\n\n3,1\n\n");
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "a");
    type("-LAYER\nF\n\n3,2\n\n\n");
    EXPECT_EQ(layer(L"b"), "7 frozen");
    EXPECT_EQ(prompt(), "Command: ");
    // Also when nobody has seen yet that they are off.
    type("-LAYER\nS\n0\nT\n*\nOFF\nb\n\n-LAYER\nF\n\n0,0\n6,3\n\n\n");
    // The window from 0,0 to 6,3 holds both lines, but the one on b can't be picked while its
    // layer is off, so b isn't frozen.
    EXPECT_EQ(layer(L"a"), "7 frozen");
    EXPECT_EQ(layer(L"b"), "7 off");
}

TEST_F(Layers, TellWhenOptionsHaveGoneIntoTheirNames)
{
    // A blank belongs to a name here, so the color option was swallowed by it. "Outer walls" is a
    // name of the same kind that must not cause the message, as the second script shows.
    type("-LAYER\nM\nOuter walls\nN\nDoors C 3\n\n");
    EXPECT_TRUE(hasSaid("The layer is called \"Doors C 3\": only Enter ends a name.")) << said();
    type("-LAYER\nM\nOuter doors\n\n");
    EXPECT_FALSE(hasSaid("only Enter"));
}

TEST_F(Layers, ListedColumnsFitLongNames)
{
    type("-LAYER\nN\nA,Reinforcement_of_the_upper_slab\n\n");
    said();
    type("-LAYER\n?\n\n\n");
    std::istringstream lines(said());
    // Collects where the linetype begins in each listed line; a single value means that the
    // columns line up in spite of the long name.
    std::set<std::size_t> columns;
    for (std::string line; std::getline(lines, line);)
        if (const std::size_t at = line.find("\"Continuous\""); at != line.npos)
            columns.insert(at);
    EXPECT_EQ(columns.size(), 1U);
}

TEST_F(Layers, ShowAndKeepTheirObjects)
{
    newDrawing();
    const Imvel::Image empty = picture();
    type("-LAYER\nM\nwalls\nC\n1\n\n\nLINE\n1,1\n9,7\n\n");
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "walls");
    const Imvel::Image drawn = picture();
    EXPECT_NE(drawn, empty);
    // 0 is made current first, because the current layer can't be frozen.
    type("-LAYER\nS\n0\nF\nwalls\n\n");
    EXPECT_EQ(picture(), empty);
    set(L"CURRENTLAYERDELETEENABLE", 0);
    // The answer No must leave both the layer and the line on it.
    type("-LAYER\nT\nwalls\nDelete\nwalls\nNo\n\n");
    EXPECT_EQ(layer(L"walls"), "1"); // a line lies on it
    EXPECT_EQ(picture(), drawn);
    // The empty name leads to picking, and L takes the last object; Yes then removes the layer
    // together with the line.
    type("-LAYER\nDelete\n\nL\n\nYes\n\n"); // by the line
    EXPECT_TRUE(layerNamed(L"walls").isNull());
    EXPECT_EQ(picture(), empty);
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "0");
}

TEST_F(Layers, ComeBackInBlocksToo)
{
    newDrawing();
    // Puts a line on walls into a block, that block into another, and inserts the outer one twice,
    // once with the insert on doors. A change to walls has to reach the picture through both
    // levels, though neither insert lies on that layer.
    type(
        "-LAYER N walls,doors\n\nLINE 1,1 9,7 \nCHPROP L  LA walls\n\nLINE 1,7 9,1 \n-BLOCK inner\n0,0 ALL \n"
        "-INSERT inner\n0,0 1 1 0\nLINE 1,4 9,4 \n-BLOCK outer\n0,0 ALL \n-INSERT outer\n0,0 1 1 0\n"
        "-INSERT outer\n1,0 1 1 0\nCHPROP L  LA doors\n\n");
    const Imvel::Image drawn = picture();
    type("-LAYER F walls\n\n");
    EXPECT_NE(picture(), drawn);
    type("-LAYER T walls\n\n");
    EXPECT_EQ(picture(), drawn);
    // REGEN runs while the layer is frozen, so thawing can't rely on anything prepared earlier.
    type("-LAYER F walls\n\nREGEN\n-LAYER T walls\n\n"); // they have never been drawn
    EXPECT_EQ(picture(), drawn);
    // A new linetype must get through the nested blocks just as visibility does, and going back
    // must give the same pixels.
    type("-LAYER L DASHED\nwalls\n\n");
    EXPECT_NE(picture(), drawn);
    type("-LAYER L CONTINUOUS\nwalls\n\n");
    EXPECT_EQ(picture(), drawn);
}

// Which takes the user's word for it.
TEST_F(Layers, GoWithTheirObjectsOrWithoutThem)
{
    // Answers the layer picker for the user: it notes the names offered, picks c and returns the
    // chosen answer, at first a cancel. It is the host only while this object lives.
    struct Picker : IZrApHostDialog {
        Picker() { ZrApHostDialogLayerPicker::instance()->setHost(this); }
        ~Picker() { ZrApHostDialogLayerPicker::instance()->setHost(nullptr); }
        int showDialog(ZrApHostDialogParams* params) override
        {
            auto& question = static_cast<ZrApLayerPickerDialogParams&>(*params);
            for (const wchar_t* const each : question.getLayersName())
                offered += each;
            question.setSelectedLayerName(L"c");
            question.setReturnCode(answer);
            return 0;
        }
        ZrString offered;
        ZrApHostDialogParams::Answer answer = ZrApHostDialogParams::kCancelled;
    } picker;
    // The answers to the question about objects on a layer that is to be deleted.
    constexpr int erases = 1001, moves = 1002, keeps = 2;
    const wchar_t* const question = L"LayerManager.LayerDeleteMac";
    newDrawing();
    set(L"CURRENTLAYERDELETEENABLE", 1);
    type("-LAYER\nM\na\nN\nc\n\nLINE 1,1 9,1 \n-LAYER\nM\nb\nLO\na\n\nLINE 1,2 9,2 \n");
    expect(question, keeps);
    type("-LAYER\nDelete\na\n\n");
    EXPECT_EQ(layer(L"a"), "7 locked");
    // Moving is chosen, but the picker is cancelled; then nothing may be moved or deleted.
    expect(question, moves);
    type("-LAYER\nDelete\na\n\n");
    EXPECT_EQ(layer(L"a"), "7 locked") << "no other layer was picked";
    picker.offered = {};
    picker.answer = ZrApHostDialogParams::kAccepted;
    // Two layers go at once, so two answers are given in advance: the line on a moves to c, the
    // one on b is erased.
    expect(question, moves);
    expect(question, erases);
    type("-LAYER\nDelete\na,b\n\n");
    // The names are strung together without a blank. Layers that are about to go are not offered
    // as a goal.
    EXPECT_EQ(picker.offered, ZrString(L"0c"));
    EXPECT_TRUE(layerNamed(L"a").isNull() && layerNamed(L"b").isNull()) << said();
    // b was current, and as it is gone 0 has taken its place.
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "0");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    ASSERT_TRUE(walk.currentStub());
    // Just one line is left, the one that lay on a; being on a locked layer didn't keep it from
    // moving.
    EXPECT_EQ(walk.impEntity()->layerId(), layerNamed(L"c"));
    walk.nextStub();
    EXPECT_FALSE(walk.currentStub());
    type("-LAYER\nDelete\n0\n\n");
    EXPECT_TRUE(hasSaid("\"0\" stays: each drawing needs it"));
    // The same request from Lisp can't ask anything, so the layer with a line on it is kept.
    type("-LAYER\nM\na\n\nLINE 1,1 9,1 \n(command \"_-LAYER\" \"_S\" \"0\" \"_DEL\" \"a\" \"\")\n");
    EXPECT_TRUE(hasSaid("\"a\" stays")) << "programs can't answer in a dialog";
}

TEST_F(Layers, ThatCanGoAreToldToModules)
{
    newDrawing();
    // Makes a layer of each kind: used only inside a block, used in the drawing, current, and
    // empty.
    type("-LAYER\nM\ninBlock\n\nLINE 0,0 1,1 \n-BLOCK part\n0,0\nL\n\n-LAYER\nM\nused\n\nLINE 0,0 1,1 \n"
         "-LAYER\nM\nnow\nN\nfree\n\n");
    ZrArray<ZrDbObjectId> layers;
    for (const wchar_t* const name : {L"0", L"inBlock", L"used", L"now", L"free"})
        layers.append(layerNamed(name));
    EXPECT_EQ(removeUndeletableLayers(database(), layers), 1);
    // What remains is the layer with the line in model space and the empty one, in their former
    // order.
    ASSERT_EQ(layers.length(), 2);
    EXPECT_EQ(layers[1], layerNamed(L"free"));
    // Erases through a running command. The line on that layer was the only object left in model
    // space, since the other went into the block.
    inCommand([&] { deleteObjectsOnLayer(layers[0]); });
    EXPECT_FALSE(zrdbSpaceOf(database()->modelSpaceId())->first(true));
}

TEST_F(Layers, AndOtherPropertiesOfObjectsChange)
{
    newDrawing();
    type("-LAYER\nN\na\n\nLINE\n1,1\n9,1\n\nCHPROP\nALL\n\nC\nred\nLA\na\nLW\n0.28\nT\n3\nS\n2\n\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const auto* const line = ZrDbLine::cast(walk.impEntity());
    ASSERT_TRUE(line);
    EXPECT_EQ(line->colorIndex(), 1);
    EXPECT_EQ(ZrDbSymbolUtilities::getSymbolName(line->layerId()), L"a");
    // 0.28 is no standard weight and goes to the nearest one, 0.30.
    EXPECT_EQ(line->lineWeight(), ZrDb::kWidth030);
    EXPECT_EQ(line->thickness(), 3);
    EXPECT_EQ(line->linetypeScale(), 2);
}

TEST_F(Layers, AreChosenByFilters)
{
    newDrawing();
    type("-LAYER\nN\nwall1,wall2,door\nC\n1\nwall2\nFIL\n");
    // The condition with a single = is refused and asked for again. The second one takes layers
    // whose names start with wall, in either case, and that are on and red.
    type("N\nP\n\nNAME = \"wall*\"\nNAME == \"WALL*\" AND NOT (OFF == \"True\" OR COLOR != \"red\")\nred "
         "walls\n");
    EXPECT_TRUE(hasSaid("can't be understood"));
    // A group is made under the first filter. Renaming it to the name of that filter is refused,
    // so another name is asked for.
    type("N\nG\nred walls\ndoor,wall1\nothers\nR\nothers\nred walls\nthe others\nX\n\n");
    EXPECT_EQ(prompt(), "Command: ");
    const std::string file = ownHome.folder + "/filters.dwg";
    type("SAVEAS\n\n" + file + "\n");
    // Reads the saved file into a database of its own, so the filters must have come through the
    // file and not from memory.
    ZrDbDatabase copy(false);
    ASSERT_EQ(copy.readDwgFile(ZrString(zr::fromUtf8(file))), Zorv::eOk) << said();
    ZrLyLayerFilterTree tree = zrlyReadLayerFilters(copy);
    EXPECT_EQ(tree.current->name, L"the others");
    EXPECT_EQ(tree.current->parent()->name, L"red walls");
    std::string chosen;
    for (SymUtil::Iterator each(SymUtil::kLayer, &copy, SymUtil::Iterator::kPattern, L"*"); !each.done();
         each.step()) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> record(each.getRecordId());
        // The parent is tested first. Only wall2 is red and so gets r; wall1 and door were put
        // into the group, and 0 is in neither.
        chosen += tree.current->parent()->passes(*record) ? "r" : tree.current->passes(*record) ? "o" : "-";
    }
    EXPECT_EQ(chosen, "-oro"); // 0, wall1, wall2, door
}

TEST_F(Layers, AreLeftAloneAfterOneEscape)
{
    // Each script stops at a question inside an option. One Escape must end the whole command from
    // there and not merely go back to its options.
    for (const char* const typed :
         {"-LAYER\nC\n1\n", "-LAYER\nS\n", "-LAYER\nA\nS\n", "-LAYER\nFIL\nN\n", "-LINETYPE\nL\n",
          "TRIM\nO\n", "TEXT\nS\n", "PLINE\n1,1\nW\n", "MLINE\nST\n", "SPLINE\nK\n", "HATCH\nP\n",
          "-VIEW\nE\nC\n", "GRID\nD\n", "UCS\nR\n?\n", "SOLIDEDIT\nF\nM\n", "EXTRUDE\nMO\n",
          "-INPUTSEARCHOPTIONS\nD\n"}) {
        type(typed);
        EXPECT_NE(prompt(), "Command: ") << typed;
        key(zr::Key::Escape);
        EXPECT_EQ(prompt(), "Command: ") << typed;
        cancel();
    }
}

TEST_F(Layers, OptionsAreToldToListenersOfTheCommand)
{
    // Writes down each keyword and, where the event is one of -LAYER, also the option's number and
    // the layer names.
    struct Listener : ZrEdCommandReactor2 {
        std::string heard;
        void onCommandKeyword(ZrEdCommand*, ZrEdCommandKeywordEventArgs* told) override
        {
            heard += zr::toUtf8(told->keyword());
            // The cast gives null for the events of TRIM, which are therefore heard with their
            // keyword alone.
            if (const auto* const event = LayerCmdEvent::cast(told))
                heard += std::to_string(event->info().option) + zr::toUtf8(event->info().layers);
            heard += ' ';
        }
    } listener;
    newDrawing();
    ZrEdCommand* const commands[] = {commandRegistry()->lookupGlobalCmd(L"-LAYER"),
                                     commandRegistry()->lookupGlobalCmd(L"TRIM")};
    for (ZrEdCommand* const each : commands)
        each->addReactor(&listener);
    // Writes "<" and the kind before a change and ">" after it, so the text shows that the calls
    // come in pairs and in order.
    struct Watcher : ZrDbModificationPE {
        std::string heard;
        void willModify(const ZrDbObject&, What what) override { heard += '<' + std::to_string(what); }
        void hasModified(const ZrDbObject&, What) override { heard += '>'; }
    } watcher;
    ZrDbLayerTableRecord::desc()->addX(ZrDbModificationPE::desc(), &watcher);
    type("-LAYER\nN\na\nF\nnone\na\nC\n1\na,0\nDEL\n\n\n\nTRIM\nO\nS\n\n\n");
    // Listener and watcher are local objects, so both are taken off before the test ends.
    for (ZrEdCommand* const each : commands)
        each->removeReactor(&listener);
    ZrDbLayerTableRecord::desc()->delX(ZrDbModificationPE::desc());
    EXPECT_EQ(watcher.heard, "<2>");
    // The name none, which no layer has, was asked for again and doesn't appear; only the accepted
    // answer is told.
    EXPECT_EQ(listener.heard, "10 21a 14a,0 6 _Mode ");
}

TEST_F(Drafting, BlanksAroundNamesOfLayersDontCount)
{
    newDrawing();
    // The blank part between the last commas makes no layer, and an unknown name doesn't stop the
    // others from turning red.
    type("-LAYER\nN\nWalls, Doors, ,\nC\nred\nWalls , Doors, Roof\n\n");
    EXPECT_TRUE(hasSaid("No layer is called \"Roof\""));
    for (const char* const name : {"Walls", "Doors"}) {
        // Group 62 is the color number, and 1 is red.
        type(std::string("(cdr (assoc 62 (tblsearch \"LAYER\" \"") + name + "\")))\n");
        EXPECT_TRUE(hasSaid("\n1")) << name;
    }
}

/*
 * Drives the spelling check as a user would, by typing commands, and compares the texts that
 * result. The fixture points the dictionary variables at English and at a word list in a temporary
 * folder. Then a test draws misspelt words, types SPELL together with its answers, and reads the
 * drawing back, often through texts(). The prompt "Command: " afterwards shows that no question is
 * left open. Some later tests do without the command and call the speller or the search object
 * directly, the latter with a small dialog that writes down what it is told.
 */
#include "support/Drafting.h"

#include "database/dynamic_blocks.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "runtime/utf8.h"
#include "spellcheck/ZrImpSpeller.h"
#include "spellcheck/ZrTextSpellingSearch.h"
#include "spelling/spelling.h"
#include "support/temporary_folder.h"
#include "variables/system_variables.h"

namespace
{
class Spelling : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        inCommand([this] {
            setSysVarString(L"DCTMAIN", L"enu");
            // Words that a test adds land in its own temporary folder, so no test finds the words
            // of another.
            setSysVarString(L"DCTCUST", zr::fromUtf8((m_folder / "own.cus").string()));
        });
    }

    // The kinds are tried in turn and the last one is taken for granted: what is neither MTEXT,
    // text nor dimension has to be a leader with a text, since the result of that cast is used at
    // once. The order is that of model space.
    std::vector<std::string> texts() const
    {
        std::vector<std::string> all;
        for (ZrDbStub* id = zrdbSpaceOf(database()->modelSpaceId())->first(); id; id = ZrDbSpace::next(id)) {
            const ZrDbObjectPointer<ZrDbEntity> text{ZrDbObjectId(id)};
            const auto* const paragraphs = ZrDbMText::cast(text.object());
            const auto* const line = ZrDbText::cast(text.object());
            const auto* const dimension = ZrDbDimension::cast(text.object());
            all.push_back(zr::toUtf8(paragraphs  ? paragraphs->contents()
                                     : line      ? line->textString()
                                     : dimension ? dimension->dimensionText()
                                                 : ZrDbMLeader::cast(text.object())->mtext()->contents()));
        }
        return all;
    }

private:
    const TemporaryFolder m_folder;
};
using Texts = std::vector<std::string>;
} // namespace

TEST_F(Spelling, ChangesWordsAndNothingElse)
{
    type("TEXT 1,6 .4 0\n(Teh wall, R12-B 45mm)\nteh end\n\n");
    // Four backslashes here are two in the Lisp expression and one in the text itself.
    type("(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 1 5 0) "
         "(40 . 0.5) (41 . 8) (71 . 1) (1 . \"A {\\\\H2;teh} steel\")))\n");
    // One answer has to reach three objects and follow the case of each word: Teh becomes The, the
    // two teh become the, and the height code before the last one stays.
    type("SPELL\nThe\nChange\n\n"); // everywhere as it is proposed
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(texts(), (Texts{"(The wall, R12-B 45mm)", "the end", "A {\\H2;the} steel"}));
    // A single U takes back the whole command, not just the last of its three changes.
    type("U\n");
    EXPECT_EQ(texts(), (Texts{"(Teh wall, R12-B 45mm)", "teh end", "A {\\H2;teh} steel"}));
}

TEST_F(Spelling, ReachesDimensionsAndNotesWithLeaders)
{
    type("(entmake '((0 . \"DIMENSION\") (70 . 1) (1 . \"teh <> wall\") (13 0 0) (14 9 0) (10 9 3)))\n"
         "(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (290 . 1) (304 . \"teh end\") "
         "(12 1 5 0) (302 . \"LEADER{\") (10 0 5 0) (303 . \"}\") (301 . \"}\")))\n");
    // Each of the two objects needs its own answer here. The <> in the dimension, which stands for
    // the measured value, has to survive.
    type("SPELL\nthe\nthe\n");
    EXPECT_EQ(texts(), (Texts{"the <> wall", "the end"})) << said();
}

TEST_F(Spelling, LooksIntoCells)
{
    type("(entmake '((0 . \"TABLE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbTable\") (10 1 7 0) (91 . 1) "
         "(92 . 2) (171 . 1) (302 . \"=1+1\") (171 . 1) (1 . \"teh end\")))\n");
    type("SPELL\nthe\n");
    // Reversed because assoc stops at the first group 1 that it meets, and the cell in question
    // comes last.
    type("(cdr (assoc 1 (reverse (entget (entlast)))))\n");
    EXPECT_TRUE(hasSaid("\"the end\""));
}

TEST_F(Spelling, TakesAnswersBack)
{
    // C changes this one wrld only, so the other is still open; teh occurs once and needs no such
    // choice.
    type("TEXT 1,6 .4 0\nwrld teh wrld\n\nSPELL\nworld\nC\nthe\n");
    EXPECT_TRUE(hasSaid("\"wrld\" in \"world the wrld\""));
    // Goes back one answer at a time: first teh is open again, then the first wrld, with the text
    // as it was drawn.
    type("U\n");
    EXPECT_TRUE(hasSaid("\"teh\" in \"world teh wrld\""));
    type("Undo\n");
    EXPECT_EQ(texts(), Texts{"wrld teh wrld"});
    type("G\nthe\n"); // ignored everywhere
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(texts(), Texts{"wrld the wrld"});
    type("SPELL\nStop\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(texts(), Texts{"wrld the wrld"});
}

TEST_F(Spelling, AsksBeforeBlocksAndLockedLayersChange)
{
    type("TEXT 1,6 .4 0\nteh end\n\n-BLOCK\nSIGN\n0,0\nALL\n\n-INSERT\nSIGN\n5,5\n1\n1\n0\n");
    // Group -2 of the block's table entry leads to the first object of its definition, and group 1
    // of that is its text. The quotes are part of what is looked for, as Lisp prints strings with
    // them.
    const auto inBlock = [&](const char* text) {
        type("(cdr (assoc 1 (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"SIGN\"))))))\n");
        return hasSaid(std::string("\"") + text + "\"");
    };
    constexpr int leaves = 2, changes = 1001, unlocksMeanwhile = 1003;
    // An answer is set before the command that opens its question. With this one the block keeps
    // its text although a correction was typed.
    expect(L"ZrCore.CheckSpellBlock", leaves);
    type("SPELL\nthe\n");
    EXPECT_TRUE(inBlock("teh end"));
    expect(L"ZrCore.CheckSpellBlock", changes);
    type("-LAYER\nLOCK\n0\n\n");
    // Layer 0 is locked by now, so there is a second question to answer besides the one about the
    // block.
    expect(L"SpellerCheck.LayersLocked", unlocksMeanwhile);
    type("SPELL\nthe\n");
    EXPECT_TRUE(inBlock("the end"));
    // Group 70 holds the flags of the layer, among which 4 is the lock.
    type("(cdr (assoc 70 (tblsearch \"LAYER\" \"0\")))\n");
    EXPECT_TRUE(hasSaid("4")) << "locked again";
}

TEST_F(Spelling, LeavesOutWhatTheStateOfABlockHides)
{
    type("TEXT 1,6 .4 0\nteh end\n\n-BLOCK\nSIGN\n0,0\nALL\n\n");
    inCommand([this] {
        ZrDbObjectId block;
        SymUtil::getSymbolId(SymUtil::kBlock, L"SIGN", block, database());
        auto* const graph = new ZrDbEvalGraph;
        ZrDbObjectIdArray texts;
        texts.append(ZrDbObjectId(zrdbSpaceOf(block)->first(true)));
        // A state is listed with what it hides, not with what it shows. The text is hidden by
        // "plain", so the first SPELL has nothing to ask; "named" hides nothing, and under it teh
        // is found.
        graph->setVisibilityStates({{L"plain", texts}, {L"named", {}}});
        // Once posted, the graph belongs to the database: it is closed, not deleted. A failing
        // ASSERT_EQ leaves only the lambda, not the test.
        ASSERT_EQ(graph->postToBlock(block), Zorv::eOk);
        graph->close();
    });
    type("-INSERT\nSIGN\n5,5\n1\n1\n0\nSPELL\n");
    EXPECT_EQ(prompt(), "Command: ");
    inCommand([this] {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first(true)), ZrDb::kForWrite);
        ASSERT_EQ(ZrDbBlockRefContext(*reference).setVisibilityState(L"named"), Zorv::eOk);
    });
    type("SPELL\n");
    EXPECT_TRUE(hasSaid("\"teh\" in"));
    type("Stop\n");
}

TEST_F(Spelling, LeavesFieldsInTheTextThatItChanges)
{
    // LTSCALE changes only after the correction. Had SPELL put the value in place of the field,
    // REGEN could not bring the 3 into the text.
    type("TEXT 1,6 .4 0\nteh scale %<\\ZrVar LTSCALE>%\n\nSPELL\nthe\nLTSCALE\n3\nREGEN\n");
    EXPECT_EQ(texts(), Texts{"the scale 3"});
}

TEST_F(Spelling, ShowsTheSheetOfEachWord)
{
    // The misspelt word is on the sheet while the search begins in the model, so CTAB tells
    // whether the view followed the word and, at the end, whether it came back.
    type("TEXT 1,6 .4 0\nwall\n\nLAYOUT S Layout1\nTEXT 1,6 .4 0\nteh end\n\nMODEL\nSPELL\n");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Layout1");
    type("Undo\n"); // nothing has been said yet: it is asked about once more
    EXPECT_TRUE(hasSaid("nothing to undo"));
    type("the\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(variable<std::string>(L"CTAB"), "Model");
}

TEST_F(Spelling, ProposesSwappedLettersFirst)
{
    inCommand([] {
        const ZrImpSpeller speller;
        // The first pair is spelt out because the type of the list is deduced from it; bare braces
        // have none.
        for (const auto& [word, meant] : {std::pair(L"Teh", L"The"), {L"teh", L"the"}, {L"Wlal", L"Wall"}})
            EXPECT_EQ(speller.GetSuggestWordsList(word).at(0), meant);
    });
}

// As the dialog of a host does
TEST_F(Spelling, ADialogGoesThroughTheDrawing)
{
    // Writes down the calls in their order, a word with a space and the end as a dot, so that one
    // string shows what was asked and what was passed over.
    struct Dialog : CUiBaseInterface {
        void ShowWord(const ZrString& word) override { said += zr::toUtf8(word) + " "; }
        void ShowSuggestions(const std::vector<ZrString>& words) override { best = words.at(0); }
        void PlaceWord(const std::array<int, 4>& place) override { width = place[2] - place[0]; }
        void SearchDone() override { said += "."; }
        std::string said;
        ZrString best;
        int width = 0;
    } dialog;
    type("TEXT 1,6 .4 0\nteh END Wrld\nteh iNT\n\n");
    const double view = variable<double>(L"VIEWSIZE");
    inCommand([&] {
        using Search = ZrTextSpellingSearch;
        Search search;
        search.SetUiInterface(&dialog);
        search.SetSearchSettings({SpellSettings::IgnoresCapitalised});
        // StartSpellCheck goes on to the next word and ImplSpellCheck answers for it. Before the
        // first start there is no word, hence Impossible.
        EXPECT_EQ(search.ImplSpellCheck({TextSearchControl::Ignore}), Search::Impossible);
        search.StartSpellCheck(Search::CurrentSpace);
        EXPECT_GT(dialog.width, 50);
        EXPECT_EQ(search.ImplSpellCheck({TextSearchControl::ChangeAll, dialog.best}), Search::Done);
        search.StartSpellCheck(Search::CurrentSpace); // not Wrld, and the other one by itself
        EXPECT_EQ(search.ImplSpellCheck({TextSearchControl::Ignore}), Search::Done);
        search.StartSpellCheck(Search::CurrentSpace);
        EXPECT_EQ(texts(), (Texts{"the END Wrld", "the iNT"}));
        // Answers come back in reverse: the Ignore first, then the ChangeAll with both of its
        // texts, and then none is left.
        EXPECT_EQ(search.Undo(), Search::Done); // also from the end
        EXPECT_EQ(search.Undo(), Search::Done);
        EXPECT_EQ(search.Undo(), Search::Impossible);
        search.StartSpellCheck(Search::CurrentSpace);
        // The first start shows teh, the second iNT, the third finds the end, and the last shows
        // teh again because its correction was undone.
        EXPECT_EQ(dialog.said, "teh iNT .teh ");
    });
    EXPECT_EQ(texts(), (Texts{"teh END Wrld", "teh iNT"}));
    // The view has its old size again although the last word was never answered.
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), view, 1e-6);
}

TEST_F(Spelling, CorrectsAttachedDrawingsInTheirFiles)
{
    // The folder of the fixture is private to it, so the test needs one of its own.
    const TemporaryFolder folder;
    type("TEXT 1,6 .4 0\nteh edn\n\nSAVEAS\n\n" + folder.path() + "/site.dwg\n");
    close();
    newDrawing();
    const ZrString path = zr::fromUtf8(folder.path() + "/site.dwg");
    type("-XREF A " + folder.path() + "/site.dwg\n0,0 1 1 0\n");
    type("SPELL\n");
    EXPECT_EQ(prompt(), "Command: ");
    constexpr int leaves = 2, changes = 1001;
    // Reads the file afresh, so the text can't come from the copy that the drawing has loaded.
    const auto inFile = [&] {
        ZrDbDatabase file(false);
        EXPECT_EQ(file.readDwgFile(path), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbText> text(ZrDbObjectId(zrdbSpaceOf(file.modelSpaceId())->first()));
        return zr::toUtf8(text->textString());
    };
    expect(L"ZrCore.CheckSpellXref", leaves);
    type("TEXT 1,4 .4 0\nmesure\n\nSPELL\nsEttings\nReferences\n\nmeasure\n"); // from here on
    type("the\nennd\n");                                                       // asked once
    EXPECT_EQ(inFile(), "teh edn");
    expect(L"ZrCore.CheckSpellXref", changes);
    // Undo takes back the first correction, which is why "the" is typed twice before "end".
    type("SPELL\nthe\nUndo\nthe\nend\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(inFile(), "the end") << said();
    type("SPELL\n"); // what is shown is what was saved
    EXPECT_EQ(prompt(), "Command: ");
    // Gives the file another misspelt word and XEDIT 0, which forbids editing it from a drawing
    // that refers to it. The message has to name that variable.
    type("OPEN\n" + folder.path() +
         "/site.dwg\nTEXT 1,2 .4 0\nteh\n\nXEDIT 0\nQSAVE\nCLOSE\n-XREF Reload site\n");
    said();
    type("SPELL\nthe\n");
    EXPECT_TRUE(hasSaid("XEDIT"));
    // Saves default settings, since the search in references was switched on above and would
    // otherwise last beyond this test.
    SpellSettings().save();
}

TEST_F(Spelling, GoesOnWithTheDictionaryThatIsChosenMeanwhile)
{
    struct Dialog : CUiBaseInterface {
        void ShowWord(const ZrString& word) override { said += zr::toUtf8(word) + " "; }
        void ShowSuggestions(const std::vector<ZrString>&) override {}
        void SearchDone() override { said += "."; }
        std::string said;
    } dialog;
    const TemporaryFolder folder;
    type("TEXT 1,6 .4 0\nteh wrld teh\n\n");
    inCommand([&] {
        ZrTextSpellingSearch search;
        search.SetUiInterface(&dialog);
        search.StartSpellCheck(ZrTextSpellingSearch::CurrentSpace);
        // Switched while teh waits for its answer. Neither the place in the text nor the list of
        // ignored words may get lost: wrld comes next, and the second teh is passed over.
        setSysVarString(L"DCTCUST", zr::fromUtf8(folder.path() + "/other.cus"));
        search.ImplSpellCheck({TextSearchControl::IgnoreAll});
        search.StartSpellCheck(ZrTextSpellingSearch::CurrentSpace);
        search.ImplSpellCheck({TextSearchControl::Ignore});
        search.StartSpellCheck(ZrTextSpellingSearch::CurrentSpace);
    });
    EXPECT_EQ(dialog.said, "teh wrld .");
}

TEST_F(Spelling, KeepsTheUsersOwnWords)
{
    inCommand([] {
        {
            ZrImpSpeller speller;
            EXPECT_FALSE(speller.verify(L"Zqxt"));
            EXPECT_TRUE(speller.add(L"Zqxt"));
            EXPECT_TRUE(speller.verify(L"Zqxt"));
            EXPECT_FALSE(speller.add(ZrString(64, L'a')));
        }
        {
            // A new speller has to know the word that the former one added.
            ZrImpSpeller next;
            EXPECT_TRUE(next.verify(L"Zqxt"));
            EXPECT_TRUE(next.verify(L"\u5BF8\u6CD5"));
            next.del(L"Zqxt");
        }
        EXPECT_FALSE(ZrImpSpeller().verify(L"Zqxt"));
        setSysVarString(L"DCTCUST", L"/no/such/folder/own.cus");
        // Adding succeeds even where the list can't be written; only the message tells of it.
        EXPECT_TRUE(ZrImpSpeller().add(L"Zqxt"));
    });
    EXPECT_TRUE(hasSaid("can't be saved in /no/such/folder/own.cus"));
    inCommand([] {
        setSysVarString(L"DCTMAIN", L"xyz");
        EXPECT_FALSE(ZrImpSpeller().isOpen());
    });
    EXPECT_TRUE(hasSaid("No language has the short name \"xyz\""));
    EXPECT_EQ(spellKeywordFor("de_AT"), L"deu")
        << "also where there is no dictionary: English would mark all";
}

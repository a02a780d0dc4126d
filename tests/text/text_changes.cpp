/*
 * Types whole scripts at the command line, as a user would, and compares what the drawing holds
 * afterwards. The fixture reads the model space back as one string and puts notes with leaders
 * into it; most picks are points worked out from where the texts were placed. Single texts,
 * paragraphs, attributes, notes, dimensions, tables and tolerances are changed, and so are fields
 * inside several of them. The order of steps matters: a script can leave a command waiting that
 * the next script answers, and variables such as USERI1 keep their value from one step to the
 * next.
 */
#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "commandloop/editing_services.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "drawing/new_curves.h"
#include "runtime/utf8.h"
#include "text/pasted_texts.h"
#include "texteditor/text_requests.h"

namespace
{
class TextChanges : public Drafting
{
protected:
    // Joins the texts in the order of the model space, each ended by a semicolon, so one
    // comparison covers contents, number and order. Paragraphs keep their format codes, so a break
    // shows as \P. A block reference must have an attribute, as its first one is read unasked;
    // other objects add nothing.
    std::string texts()
    {
        std::string all;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            const ZrDbObjectPointer<ZrDbEntity> entity(walk.currentStub());
            if (const auto* const line = ZrDbText::cast(entity))
                all += zr::toUtf8(line->textString()) + ";";
            else if (const auto* const paragraphs = ZrDbMText::cast(entity))
                all += zr::toUtf8(paragraphs->contents()) + ";";
            else if (const auto* const reference = ZrDbBlockReference::cast(entity))
                all += zr::toUtf8(reference->attributeAt(0)->textString()) + ";";
        }
        return all;
    }
    // Puts the text's upper left corner at 5,5 and leads a line from 4,5 to 1,1, numbers on which
    // the picks and crossings of the tests rest. The drawing owns the note; the reference stays
    // usable while the note is in it.
    ZrDbMLeader& addNote(const wchar_t* contents)
    {
        auto made = std::make_unique<ZrDbMLeader>();
        ZrDbMText text;
        text.setTextHeight(0.5);
        text.setLocation({5, 5, 0});
        text.setContents(contents);
        made->setMText(text);
        made->setLeaders({{{4, 5, 0}, {1, 0, 0}, {{{1, 1, 0}}}}});
        // Taken before the move, after which the pointer no longer leads to the note.
        ZrDbMLeader& added = *made;
        inCommand([&] { EXPECT_TRUE(addToDrawing(std::move(made))); });
        return added;
    }
};
} // namespace

TEST_F(TextChanges, TakeWhatThePickedTextsSay)
{
    newDrawing();
    set(L"AFLAGS", 0);
    // The attribute has several lines and hangs below its point, so 2.1,3.8 picks it although it
    // was placed at 2,4.
    type("TEXT 2,2 0.5 0\nline\n\nATTDEF\nM\n\nTAG\n\nH\n\n2,4\n0.5\n0\n-BLOCK\nB\n2,4\n2.1,3.8\n\n");
    type("-INSERT\nB\n2,6\n\n\n\n\n");
    inCommand([] {
        auto made = std::make_unique<ZrDbMText>();
        made->setLocation({6, 3, 0});
        made->setTextHeight(0.5);
        made->setContents(L"old\\Ptext");
        addToDrawing(std::move(made));
    });
    ASSERT_EQ(texts(), "line;H;old\\Ptext;");
    // One command changes three texts. A single line is finished by its own Enter, while
    // paragraphs and the attribute need an empty line. The block was moved from 2,4 to 2,6, so its
    // attribute is met at 2.2,5.75. The last empty line ends only the attribute's lines: the
    // command still waits for a pick.
    type("TEXTEDIT\n2.2,2.2\nnew line\n6.2,2.8\none\ntwo\n\n2.2,5.75\nA\nB\n\n");
    EXPECT_EQ(texts(), "new line;A\\PB;one\\Ptwo;");
    // This U is answered inside the running TEXTEDIT. At the command prompt it would take back all
    // three changes, not just that of the attribute.
    type("U\n2.2,2.2\n\n9,1\n"); // the last one only; then nothing typed, and nothing there
    EXPECT_EQ(texts(), "new line;H;one\\Ptwo;");
    EXPECT_TRUE(hasSaid("There is no text."));
    type("M\nS\n2.2,2.2\nlast\n"); // and that ends it
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(texts(), "last;H;one\\Ptwo;");
    // The new text is last in the model space, so "changed" stands at the end. In the single mode
    // set above the command needs no further Enter.
    type("TEXT 2,1 0.5 0\nnewest\n\nTEXTEDIT\nLast\nchanged\n");
    EXPECT_EQ(texts(), "last;H;one\\Ptwo;changed;");
    set(L"TEXTEDITMODE", 0);
}

TEST_F(TextChanges, LeaveFieldsInTextsFromOutside)
{
    newDrawing();
    type("USERI1 7\n");
    inCommand([] { EXPECT_TRUE(PasteText(L"{a}\r\nb %<\\ZrVar USERI1>% c:\\", {1, 5, 0}, false)); });
    // Braces and the backslash get a backslash so that they are shown and not read as codes, and
    // the line break becomes \P. Only the field is left unescaped, so it already shows 7.
    EXPECT_EQ(texts(), "\\{a\\}\\Pb 7 c:\\\\;");
    type("USERI1 8\nREGEN\n");
    // The 8 proves that a live field was stored, not the text it showed when it was pasted.
    EXPECT_EQ(texts(), "\\{a\\}\\Pb 8 c:\\\\;");
}

TEST_F(TextChanges, ReplaceThePickedTextOnlyWhenThereIsANewOne)
{
    newDrawing();
    // The calls build on one another in one command: the first places the text that the later
    // ones, which name no point, replace. A refused text must leave "old" as it was.
    inCommand([this] {
        EXPECT_TRUE(PasteText(L"old", {1, 5, 0}, true));
        EXPECT_FALSE(PasteText(ZrString(300000, L'x'), true)) << "nobody agrees that it is cut";
        EXPECT_EQ(texts(), "old;");
        EXPECT_TRUE(PasteText(L"new", true));
        EXPECT_EQ(texts(), "new;");
    });
}

TEST_F(TextChanges, OfHiddenAttributesAreSeen)
{
    newDrawing();
    set(L"AFLAGS", 0);
    type("ATTDEF\nM\n\nTAG\n\nvalue\n\n2,4\n0.5\n0\n-BLOCK\nB\n2,4\nALL\n\n-INSERT\nB\n2,6\n\n\n\n\n");
    // Finds the first attribute of the first block reference and hands on its id, not an open
    // object, so that the caller decides when and how it is opened.
    const auto change = [](const auto& what) {
        ZrDbQuickSpaceIterator walk;
        walk.setSpace(curDwg->modelSpaceId());
        const ZrDbObjectPointer<ZrDbBlockReference> reference(walk.currentStub());
        const ZrDbObjectId id = reference->attributeAt(0)->objectId();
        what(id);
    };
    // Lives outside the command because it gets its value only when the typed answer has come,
    // after inCommand has returned.
    bool isAccepted = false;
    const Imvel::Image seen = picture();
    inCommand([&] {
        change([&](ZrDbObjectId id) {
            std::unique_ptr<ZrDbMText> text;
            {
                // The inner block closes the attribute before the editing starts, which is given
                // only the id and has to open the attribute itself. The height is changed in the
                // separate text alone.
                const ZrDbObjectPointer<ZrDbAttribute> attribute(id, ZrDb::kForWrite);
                attribute->setVisibility(ZrDb::kInvisible);
                text = attribute->getMTextAttribute();
                text->setTextHeight(2);
            }
            isAccepted = zrEditMTextAttributeInteractive(text.get(), id, false);
            // Reached only after "typed" has been entered further down; until then the call above
            // waits for its answer.
            EXPECT_EQ(text->contents(), L"typed");
            const ZrDbObjectPointer<ZrDbAttribute> attribute(id);
            EXPECT_EQ(attribute->visibility(), ZrDb::kInvisible);
            // The 2 was set only in the text handed to the editing, so it shows that more than the
            // contents is written back.
            EXPECT_EQ(attribute->height(), 2);
        });
    });
    // The question still stands here. The attribute has already been made invisible, yet the
    // picture must equal the one from when it was visible. Once the answer is in, the picture has
    // to differ.
    EXPECT_EQ(picture(), seen);
    type("typed\n\n");
    EXPECT_TRUE(isAccepted);
    EXPECT_NE(picture(), seen);
}

TEST_F(TextChanges, OfAWholeBlockAreAskedOneAfterTheOther)
{
    newDrawing();
    set(L"AFLAGS", 0);
    type("LINE 1,1 5,1 \nATTDEF\n\nONE\n\na\n1,2\n0.5\n0\nATTDEF\n\nTWO\n\nb\n1,3\n0.5\n0\n");
    // With ATTREQ 0 the insertion asks for no values, so the attributes start as "a" and "b" and
    // the script need not answer for them.
    type("-BLOCK\nB\n0,0\nALL\n\nATTREQ 0\n-INSERT\nB\n2,2\n\n\n\nATTREQ 1\n");
    // The block's line from 1,1 to 5,1 lies from 3,3 to 7,3 after the insertion at 2,2, so 5,3 is
    // its middle. The attributes begin at 3,4 and 3,5, so the pick meets neither of them.
    type("TEXTEDIT\n5,3\nfirst\nsecond\n\n"); // its line
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const ZrDbObjectPointer<ZrDbBlockReference> reference(walk.currentStub());
    // Ends the test here if the first object is no block reference, as the next lines would use a
    // null pointer.
    ASSERT_TRUE(reference);
    EXPECT_EQ(reference->attributeAt(0)->textString(), L"first");
    EXPECT_EQ(reference->attributeAt(1)->textString(), L"second");
}

TEST_F(TextChanges, LinesOfNotesLeaveGapsWhereOthersCrossThem)
{
    newDrawing();
    type("LINE 2,0 2,6 \n");
    ZrDbMLeader& note = addNote(L"Door");
    // The pieces that explode returns belong to the caller, so they are deleted after each count
    // and never enter the drawing.
    const auto countPieces = [&] {
        ZrArray<void*> pieces;
        note.explode(pieces);
        for (void* const piece : pieces)
            delete static_cast<ZrDbEntity*>(piece);
        return pieces.length();
    };
    const int whole = countPieces();
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbMLeader> open(note.objectId(), ZrDb::kForWrite);
        open->createExtensionDictionary();
        const ZrDbObjectPointer<ZrDbDictionary> dictionary(open->extensionDictionary(), ZrDb::kForWrite);
        auto* const breaks = new ZrDbBreakData;
        // The line was drawn before the note, so it is the first object of the space.
        breaks->add(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        ZrDbObjectId id;
        EXPECT_EQ(dictionary->setAt(ZrDbBreakData::dictionaryKey, breaks, id), Zorv::eOk);
        // The dictionary owns the data once setAt has succeeded, so it is closed here and not
        // deleted.
        breaks->close();
    });
    // The leader from 1,1 to 4,5 meets the line x = 2 at about y = 2.33. The gap there turns one
    // piece into two, hence one more than before.
    EXPECT_EQ(countPieces(), whole + 1);
}

// A note with leaders is changed, spelled and styled as other texts are.
TEST_F(TextChanges, OfNotesWithLeadersAndTheirStyles)
{
    newDrawing();
    ZrDbMLeader& note = addNote(L"Dor");
    // The first empty line ends the text, the second the command. So the U below is a command of
    // its own and takes back the whole edit.
    type("TEXTEDIT\n5.2,4.8\nWindow\n\n\n");
    EXPECT_EQ(note.mtext()->contents(), L"Window");
    EXPECT_EQ(note.mtext()->location(), ZrGePoint3d(5, 5, 0));
    type("U\n");
    EXPECT_EQ(note.mtext()->contents(), L"Dor");

    inCommand([&] {
        const ZrDbObjectPointer<ZrDbDictionary> styles(database()->mLeaderStyleDictionaryId(),
                                                       ZrDb::kForWrite);
        // One style will be given to the note, the other stays without a user so that PURGE has
        // something to remove.
        for (const wchar_t* const name : {L"Loud", L"Unused"}) {
            auto* const style = new ZrDbMLeaderStyle;
            ZrMLeaderLook look;
            look.scale = 3;
            style->setLook(look);
            ZrDbObjectId id;
            EXPECT_EQ(styles->setAt(name, style, id), Zorv::eOk);
            style->close();
        }
    });
    const Imvel::Image seen = picture();
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbMLeaderStyle> style(note.MLeaderStyle(), ZrDb::kForWrite);
        ZrMLeaderLook look = style->look();
        look.textColor = ZrCmColor::fromIndex(1);
        EXPECT_EQ(style->setLook(look), Zorv::eOk);
    });
    EXPECT_NE(picture(), seen) << "it follows its style";
    // A name that no style has must leave the variable at its former value.
    type("CMLEADERSTYLE nobody\n");
    EXPECT_EQ(variable<std::string>(L"CMLEADERSTYLE"), "Standard");
    // The name is typed in small letters and still finds "Loud". The scale of 3 then comes to the
    // note from the style.
    type("OPTCHPROP\nALL\n\nM\nloud\n\n");
    EXPECT_EQ(note.look().scale, 3);
    type("PURGE\nML\n\n-RENAME\nML\nLoud\nLouder\n");
    const ZrDbObjectPointer<ZrDbDictionary> styles(database()->mLeaderStyleDictionaryId());
    EXPECT_TRUE(styles->has(L"Louder") && !styles->has(L"Unused")) << said();
    // The pointer would keep the dictionary open to the end of the test, so it is closed before
    // the next command needs the styles.
    styles->close();
    type("CMLEADERSTYLE louder\n");
    EXPECT_EQ(variable<double>(L"MLEADERSCALE"), 3);
}

// "Sheet 7", whose number follows the drawing, also after somebody has changed the words beside it.
TEST_F(TextChanges, TakeFieldsInDimensionsAndNotes)
{
    newDrawing();
    addNote(L"Door");
    // The note has to be remembered before the dimension is made, because entlast would give the
    // dimension from then on.
    type("(setq note (entlast) size (entmakex '((0 . \"DIMENSION\") (70 . 0) (10 0 3 0) (13 0 0 0) (14 5 0 "
         "0))))\n");
    const struct {
        std::string object, text;
    } rows[] = {{"note", "304"}, {"size", "1"}};
    for (const auto& [object, text] : rows) {
        // Empties the collected output first, so that only the reply to this question is searched
        // and not the echo of earlier input.
        const auto written = [&, tell = "(cdr (assoc " + text + " (entget " + object + ")))\n"] {
            said();
            type(tell);
            return said();
        };
        // USERI1 is set to 7 anew because the round before left it at 8. The exclamation mark
        // hands over the object from its Lisp variable in place of a pick.
        type("USERI1 7\nTEXTEDIT !" + object + "\nSheet %<\\ZrVar USERI1>%\n\n\n");
        EXPECT_NE(written().find("\"Sheet 7\""), std::string::npos) << said();
        type("TEXTEDIT !" + object + "\nPage %<\\ZrVar USERI1>%\n\n\nUSERI1 8\nREGEN\n");
        EXPECT_NE(written().find("\"Page 8\""), std::string::npos) << object;
    }
}

// As the number of a detail and of its sheet.
TEST_F(TextChanges, TakeFieldsInTheSymbolsOfNotes)
{
    newDrawing();
    type("ATTDEF\n\nNR\n\n?\n0,0\n1\n0\nATTDEF\n\nSHEET\n\n?\n0,2\n1\n0\n-BLOCK\nTAG\n0,0\nALL\n\n"
         "(setq b (tblobjname \"BLOCK\" \"TAG\") nr (entnext b) sheet (entnext nr))\n"
         "(setq note (entmakex (list '(0 . \"MULTILEADER\") '(300 . \"CONTEXT_DATA{\") '(296 . 1) (cons 341 "
         "b) "
         "'(15 8 6 0) '(301 . \"}\") '(170 . 1) (cons 330 nr) '(302 . \"3\") (cons 330 sheet) "
         "'(302 . \"A%<\\\\ZrVar USERI1>%\"))))\n");
    // Joins the 302 groups with a blank before each: "3" and "A7" give "says: 3 A7". The quote at
    // the end of the wanted string makes sure that no further text follows.
    const auto expectTexts = [&](const char* wanted) {
        said();
        type("REGEN\n(strcat \"says:\" (apply 'strcat (mapcar '(lambda (g) (if (= (car g) 302) (strcat \" \" "
             "(cdr g)) "
             "\"\")) (entget note))))\n");
        EXPECT_TRUE(hasSaid(wanted)) << said();
    };
    type("USERI1 7\n");
    expectTexts("says: 3 A7\"");
    type("TEXTEDIT !note\n4\n\n\nUSERI1 8\n"); // the other text stays what it is
    expectTexts("says: 4 A8\"");
    type("TEXTEDIT !note\nB%<\\ZrVar USERI2>%\n\n\nUSERI2 5\n");
    expectTexts("says: B5 A8\"");
    // This note stores a text for SHEET only. The answer for NR is therefore added behind it, and
    // the second answer replaces the first: the end is "9 2", not "9 1 2". The paragraph break of
    // the other object arrives as a line break, which Lisp prints as \n.
    type("(setq o (entmakex '((0 . \"MTEXT\") (10 0 9 0) (40 . 1.0) (1 . \"up\\\\Pdown\"))))\n"
         "(setq note (entmakex (list '(0 . \"MULTILEADER\") '(300 . \"CONTEXT_DATA{\") '(296 . 1) (cons 341 "
         "b) "
         "'(15 8 6 0) '(301 . \"}\") '(170 . 1) (cons 330 sheet) (cons 302 (strcat \"%<\\\\ZrObjProp "
         "Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget o))) \">%).TextString>%%<\\\\ZrVar USERI1>%\")))))\n");
    type("TEXTEDIT !note\n1\n\n\nTEXTEDIT !note\n2\n\n\nUSERI1 9\n"); // its first text had shown the symbol's
    expectTexts("says: up\\ndown9 2\"");
}

// Schedules in two languages lie at one place, each frozen where the other one is seen.
TEST_F(TextChanges, OfTablesAreMadeInThatWhichTheViewportShows)
{
    newDrawing();
    // Layer and Lisp variable share one name, so the script can freeze and ask by the same word.
    // The single cell is 5 wide and 2 high and reaches from 0,0 to 5,-2.
    const auto addTable = [this](const std::string& layer) {
        type("-LAYER M " + layer + "\n\n(setq " + layer +
             " (entmakex '((0 . \"TABLE\") (10 0 0 0) (91 . 1) (92 . 1) "
             "(280 . 1) (141 . 2.0) (142 . 5.0) (171 . 1) (1 . \"old\"))))\n");
    };
    addTable("DE");
    addTable("EN");
    addSheetViewport();
    type("TILEMODE 0\nMSPACE\n");
    for (const char* const seen : {"EN", "DE"}) { // between the letters and the border
        said();
        // Thawing all layers first undoes the freezing of the round before; then only the table
        // that is not wanted is frozen in the current viewport.
        type(std::string("VPLAYER T *\nC\nF ") + (seen == std::string("EN") ? "DE" : "EN") +
             "\nC\n\nTEXTEDIT 4.5,-1.7\n" + seen + "\n\n");
        type("(strcat \"now: \" (cdr (assoc 1 (entget DE))) \" \" (cdr (assoc 1 (entget EN))))\n");
        // The first round changes EN and leaves DE "old"; the second changes DE while EN keeps its
        // new text.
        EXPECT_TRUE(hasSaid(seen == std::string("EN") ? "now: old EN" : "now: DE EN")) << seen;
    }
}

// The number of a bar in its circle.
TEST_F(TextChanges, ReachSymbolsInTables)
{
    newDrawing();
    // The cell is 5 by 5 with its upper left corner at 0,8, so 2.5,5.5 is its middle, where the
    // symbol stands.
    type("ATTDEF\n\nNR\n\n?\n0,0\n1\n0\nCIRCLE 0.5,0.5 2\n-BLOCK\nPOS\n0,0\nALL\n\n"
         "(setq b (tblobjname \"BLOCK\" \"POS\") a (cdr (assoc -2 (tblsearch \"BLOCK\" \"POS\"))))\n"
         "(setq list1 (entmakex (list '(0 . \"TABLE\") '(10 0 8 0) '(91 . 1) '(92 . 1) '(280 . 1) '(141 . "
         "5.0) "
         "'(142 . 5.0) '(171 . 2) (cons 340 b) (cons 331 a) '(300 . \"14\"))))\n"
         "TEXTEDIT 2.5,5.5\n16\n\n");
    said();
    type("(cdr (assoc 300 (entget list1)))\n");
    EXPECT_TRUE(hasSaid("\"16\"")) << said();
    // The field is refused, but its present value is kept as plain text: B and 7 give "B7".
    type("USERI1 7\n(entmod (subst '(300 . \"B%<\\\\ZrVar USERI1>%\") '(300 . \"16\") (entget list1)))\n");
    EXPECT_TRUE(hasSaid("the symbols of tables can't have any: 1"));
    type("(cdr (assoc 300 (entget list1)))\n");
    EXPECT_TRUE(hasSaid("\"B7\"")) << said();
}

TEST_F(TextChanges, AreRefusedOnLockedLayers)
{
    type("TEXT 2,2 0.5 0\nline\n\n-LAYER LO 0\n\n");
    const std::string before = texts();
    // Picking within the command and selecting before it have to be refused alike.
    for (const char* const way : {"TEXTEDIT\nL\n", "SELECT L \nTEXTEDIT\n"}) {
        said();
        type(way);
        EXPECT_TRUE(hasSaid("on a locked layer.")) << way;
        cancel();
    }
    EXPECT_EQ(texts(), before);
    type("-LAYER U 0\n\n");
}

TEST_F(TextChanges, ReachTolerances)
{
    type("(entmake '((0 . \"TOLERANCE\") (10 1 1 0) (1 . \"{\\\\Fgdt;j}%%v0.1%%v%%v%%v%%v\")))\n");
    // The tolerance starts with 0.1, so 0.2 can only come from the first answer. The second round
    // needs the first, as its empty answer has to leave that value in place.
    for (const char* const answer : {"flat 0.2", ""}) { // Enter keeps it
        type(std::string("TEXTEDIT L\n") + answer + "\n\n");
        said(); // the answer is there, too
        type("LIST L \n");
        EXPECT_TRUE(hasSaid("flat 0.2")) << answer;
    }
}

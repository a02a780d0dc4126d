/*
 * Opens, switches, closes and locks drawings and checks what their observers hear and in which
 * order. A reactor and a waiting command both write short words into one shared journal, which the
 * tests then compare. Other tests answer prompts and message boxes in advance, or load small
 * modules that count or note messages. Drawings are numbered from one in these tests, and the
 * fixture remembers how many there were at the start.
 */
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/temporary_folder.h"

#include <new>

#include "application/service_holders.h"
#include "application/ZrDocGlobals.h"
#include "database/lock_modes.h"
#include "documents/sheet_sets.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/drawing_open.h"
#include "files/open_questions.h"
#include "input/CZrGetUserInput.h"
#include "pal/messages.h"
#include "registry/command_registry.h"
#include "requests/prompts.h"
#include "runtime/modules.h"
#include "runtime/utf8.h"
#include "ui/QnHostMessageBox.h"
#include "variables/system_variables.h"

namespace
{

// Shared by the watcher and the ASKTEXT command, so its order shows how events of documents and
// the end of a command interleave. It outlives each test and is emptied in SetUp.
std::vector<std::string> journal;

void write(const std::string& what)
{
    journal.push_back(what);
}

ZrApDocImpManager& manager()
{
    return *ZrApDocImpManager::zrDocMgrObj();
}

// Writes what happens to documents into the journal.
struct Watcher : ZrApDocManagerReactor {
    void documentCreateStarted(ZrApDocument*) override { write("create started"); }
    void documentCreated(ZrApDocument*) override { write("created"); }
    void documentToBeDestroyed(ZrApDocument*) override { write("to be destroyed"); }
    void documentDestroyed(const wchar_t*) override { write("destroyed"); }
    void documentCreateCanceled(ZrApDocument*) override { write("create cancelled"); }
    void documentBecameCurrent(ZrApDocument*) override { write("became current"); }
    void documentToBeActivated(ZrApDocument*) override { write("to be activated"); }
    void documentActivated(ZrApDocument*) override { write("activated"); }
    // Refuses the lock whose command name equals the one in vetoed. Otherwise only the locks for
    // DOCINIT are written down; those of other commands would clutter the journal.
    void documentLockModeChanged(ZrApDocument*, ZrAp::DocLockMode, ZrAp::DocLockMode mine, ZrAp::DocLockMode,
                                 const wchar_t* command) override
    {
        if (ZrString(command) == vetoed)
            veto();
        else if (ZrString(command) == L"DOCINIT")
            write(mine == ZrAp::kWrite ? "locked" : "unlocked");
    }
    // No command here has this name, so nothing is refused until a test sets another.
    ZrString vetoed = L"?";
};

void waitsForText()
{
    CZrCoreInput input;
    prompt(L"\nWhat? ");
    // Waits here until the user answers or something cancels the input; the check below tells the
    // two apart.
    input.getdat(0, nullptr);
    write(cancel() ? "nothing" : "something");
}

class Documents : public Drafting
{
protected:
    // The journal is emptied after the watcher is added, so each test starts from a blank page.
    // The count is taken last, once the base has its drawing open.
    void SetUp() override
    {
        Drafting::SetUp();
        commandRegistry()->addCommand(L"TEST", L"ASKTEXT", L"ASKTEXT", 0, waitsForText);
        manager().addReactor(&watcher);
        journal.clear();
        before = documentCount();
    }
    // The watcher goes first, so it hears nothing of what the base does while clearing up.
    void TearDown() override
    {
        manager().removeReactor(&watcher);
        Drafting::TearDown();
    }

    Watcher watcher;
    int before = 0; // drawings, the one in front being the last
};

using Journal = std::vector<std::string>;

// A module that knows of one set.
class OneSheetSet : public IZrCoreSheetSetSupport, public IZrSmSupport
{
public:
    // Being the host lasts as long as the object: the constructor enters it and the destructor
    // takes it out again, so no pointer to it stays behind.
    OneSheetSet() { ZrCoreSheetSetSupport::setHost(this); }
    ~OneSheetSet() override { ZrCoreSheetSetSupport::setHost(nullptr); }

    IZrSmSupport* getSheetSetSupport(bool) override { return this; }
    bool getLayoutSheetSetName(ZrDbDatabase*, const wchar_t* layout, ZrString& name) override
    {
        name = ZrString(L"/sets/house.dst of ") + layout;
        return true;
    }
    // Counts the call and returns true, as the count is then at least 1.
    bool notifyDwgOpenInEditor(ZrDbDatabase*, bool, bool, SheetSetQuestion) override { return ++opened; }

    int opened = 0;
};

} // namespace

TEST_F(Documents, TellWhatHappensToThemInOrder)
{
    newDrawing();
    // Keeps the first eight entries. Were there fewer, empty ones would fill up and the comparison
    // would fail.
    journal.resize(8); // then the new one takes its turn
    EXPECT_EQ(journal, (Journal{"to be activated", "create started", "locked", "to be activated", "created",
                                "activated", "became current", "unlocked"}));
    EXPECT_EQ(documentCount(), before + 1);

    journal.clear();
    close();
    EXPECT_EQ(documentCount(), before);
    ASSERT_FALSE(journal.empty());
    EXPECT_EQ(journal.front(), "to be destroyed");
    // However many events closing brings, the end itself may be told only once.
    EXPECT_EQ(std::count(journal.begin(), journal.end(), "destroyed"), 1);
}

TEST_F(Documents, KeepTheirStateApart)
{
    // The globals are those of the drawing in front, so the same call gives 0 in the new drawing,
    // then 7 in the old one and 8 back in the new one.
    const auto state = [] { return GetDocGlobals()->GetIntersectionX(); };
    GetDocGlobals()->SetIntersectionX(7);
    newDrawing();
    EXPECT_EQ(state(), 0);
    GetDocGlobals()->SetIntersectionX(8);
    activate(before);
    EXPECT_EQ(state(), 7);
    activate(before + 1);
    EXPECT_EQ(state(), 8);
}

TEST_F(Documents, AnotherOneInFrontEndsTheCommandThatWaits)
{
    newDrawing();
    type("ASKTEXT\n");
    // The command is still waiting and has written nothing yet.
    EXPECT_TRUE(journal.back() != "nothing");
    // Switching cancels the input of the drawing left behind. Its command writes its word before
    // the other drawing reports that it is activated.
    activate(before);
    EXPECT_NE(std::find(journal.begin(), journal.end(), "nothing"), journal.end());
    EXPECT_EQ(journal.back(), "activated");
    // The drawing now in front must take commands as usual, untouched by the cancelling.
    type("ASKTEXT\nyes\n");
    EXPECT_EQ(journal.back(), "something");
}

TEST_F(Documents, CloseWhileAWindowIsDrawnInThem)
{
    newDrawing();
    click({900, 700}); // at the prompt, beside everything
    close();
    EXPECT_EQ(documentCount(), before);
    // The drawing that remains has to accept a command after the other went away in the middle of
    // a selection.
    type("LINE 0,0 1,0 \n");
}

TEST_F(Documents, CloseAfterTheCommandThatRunsInThem)
{
    newDrawing();
    type("ASKTEXT\n");
    journal.clear();
    // The request comes while ASKTEXT waits. The command must end first, as the journal was
    // emptied after it started and "nothing" has to be its first entry.
    inApplication([this] { ZrApDocManager::appContextCloseDocument(document()); });
    EXPECT_EQ(documentCount(), before);
    ASSERT_FALSE(journal.empty());
    EXPECT_EQ(journal.front(), "nothing");
}

TEST_F(Documents, EachAskAboutTheirChangesWhenTheProgramEnds)
{
    type("LINE 0,0 1,1 \n");
    newDrawing();
    type("LINE 0,0 2,2 \n");
    // Hides the member of the same name: this counts the two changed drawings too. The first is
    // given up, which makes before - 1, and the question for the second appears.
    const int before = documentCount();
    type("QUIT\nY\n");
    EXPECT_EQ(documentCount(), before - 1);
    EXPECT_NE(prompt().find("discard all changes to Drawing"), std::string::npos) << prompt();
    key(zr::Key::Escape);
    EXPECT_EQ(documentCount(), before - 1) << "a cancelled question keeps the rest";
    // Opens one drawing and closes it, so the count returns to before - 1. Were the program still
    // ending, closing this one would take others along.
    newDrawing();
    close();
    EXPECT_EQ(documentCount(), before - 1) << "the end was called off for all";
    newDrawing();
    // The count is back at before by now. Here the first question is cancelled at once, so not
    // even one drawing may go.
    type("QUIT\n");
    EXPECT_NE(prompt().find("discard all changes to Drawing"), std::string::npos) << prompt();
    key(zr::Key::Escape);
    EXPECT_EQ(documentCount(), before) << "what nobody was asked about stays, too";
}

TEST_F(Documents, AskWhetherCommandsGoOnWithLittleMemory)
{
    // Calls the handler directly, as a failed allocation would, so no memory has to be used up.
    std::get_new_handler()(); // there was none for somebody
    // Yes stops the command, so LINE does not start and the prompt is the usual one. The question
    // comes back with the next command, where No lets it run. The LINE after that runs unasked,
    // which makes two lines.
    expect(L"message", UiButton::Yes);
    type("LINE\n");
    EXPECT_EQ(prompt(), "Command: ");
    expect(L"message", UiButton::No);
    type("LINE 0,0 1,1 \n");
    type("LINE 0,0 2,2 \n"); // there is enough again
    EXPECT_EQ(linesOf(database()).size(), 2u);
}

TEST_F(Documents, LocksCanBeRefusedUnlessTheirNameForbidsIt)
{
    watcher.vetoed = L"x";
    inApplication([this] {
        EXPECT_EQ(manager().lockDocument(document(), ZrAp::kWrite, L"x", nullptr, false), Zorv::eVetoed);
        // The watcher refuses this name as well, but a leading # means that a lock cannot be
        // vetoed.
        watcher.vetoed = L"#x";
        EXPECT_EQ(manager().lockDocument(document(), ZrAp::kWrite, L"#x", nullptr, false), Zorv::eOk);
        EXPECT_EQ(document()->myLockMode(), ZrAp::kWrite);
        // One unlock is enough to get back to no lock, since the refused attempt left none behind.
        EXPECT_EQ(manager().unlockDocument(document()), Zorv::eOk);
        EXPECT_EQ(document()->myLockMode(), ZrAp::kNotLocked);
    });
}

TEST_F(Documents, AreNamedOneAfterTheOther)
{
    const ZrString first = document()->docTitle();
    newDrawing();
    EXPECT_TRUE(first.starts_with(L"Drawing"));
    EXPECT_NE(first, document()->docTitle());
    // A drawing that has not been saved yet has no path, so both names agree.
    EXPECT_EQ(ZrString(document()->fileName()), ZrString(document()->docTitle()));
}

TEST_F(Documents, NewOnesAskForTheirTemplate)
{
    inApplication([] { ZrApDocManager::appContextPromptNewDocument(); });
    EXPECT_NE(prompt().find("template"), std::string::npos);
    // The dot asks for a drawing without a template.
    type(".\n");
    EXPECT_EQ(documentCount(), before + 1);
    EXPECT_EQ(journal.back(), "became current");

    // Cancelling the question must create no drawing, and the prompt must be free for commands
    // again.
    inApplication([] { ZrApDocManager::appContextPromptNewDocument(); });
    key(zr::Key::Escape);
    EXPECT_EQ(documentCount(), before + 1);
    type("ASKTEXT\nyes\n");
    EXPECT_EQ(journal.back(), "something");
}

TEST_F(Documents, TellModulesThatComeLater)
{
    // Static, since the module's entry point captures nothing.
    static int opened, closed;
    zrrxAddBuiltInModule(L"latecomer.zcx", [](ZrRx::AppMsgCode message, void*) {
        opened += message == ZrRx::DrawingLoaded;
        closed += message == ZrRx::DrawingClosing;
        return 0;
    });
    newDrawing();
    inCommand([] { zrrxLoadModule(L"latecomer.zcx", false); });
    // The module came after the drawings, so each is brought to the front once. It must have heard
    // of each exactly once, and again of each when it is unloaded.
    for (int number = documentCount(); number > 0; --number)
        activate(number);
    EXPECT_EQ(opened, documentCount());
    inCommand([] { zrrxUnloadModule(L"latecomer.zcx"); });
    EXPECT_EQ(closed, documentCount());
}

TEST_F(Documents, AskBeforeDamageIsAccepted)
{
    constexpr int recover = 1001, open = 1001, yes = 6, no = 7;
    expect(L"DWGRecovery.DamagedFile", recover, true); // and never ask again
    EXPECT_TRUE(promptForRecovery(L"house.dwg"));
    EXPECT_TRUE(hasSaid("house.dwg is damaged"));
    // No answer is prepared this time: the earlier one is remembered, so the file is accepted
    // without a message that names it.
    EXPECT_TRUE(promptForRecovery(L"garden.dwg"));
    EXPECT_FALSE(hasSaid("garden"));
    set(L"RECOVERAUTO", 0);
    EXPECT_FALSE(promptForRecovery(L"garden.dwg")); // nobody answers

    set(L"DWGCHECK", 0);
    // No gives false, while a box that nobody answers gives true.
    expect(L"DWGRecovery.ErrorsFound", no);
    EXPECT_FALSE(EdInit::reportReadErrors(3));
    EXPECT_TRUE(hasSaid("3 objects"));
    EXPECT_TRUE(EdInit::reportReadErrors(1)); // stopping harms nobody
    // No box is expected in either round: 2 goes on with false, 6 stops with true.
    for (const int check : {2, 6}) {
        set(L"DWGCHECK", check);
        EXPECT_EQ(EdInit::reportReadErrors(3), check == 6);
    }
    set(L"DWGCHECK", 1);
    // Refusing is not remembered even with the tick, so the box appears a second time. Opening is
    // remembered, and the third call succeeds without an answer.
    expect(L"DrawingOpen.ForeignDWGFile", 1002, true); // the box takes that button away
    EXPECT_FALSE(EdInit::mayOpenForeignDrawing());
    expect(L"DrawingOpen.ForeignDWGFile", open, true);
    EXPECT_TRUE(EdInit::mayOpenForeignDrawing());
    EXPECT_TRUE(EdInit::mayOpenForeignDrawing()); // as last time
    // Without a prepared answer, a box that has a Cancel button returns Cancel.
    EXPECT_EQ(QnHostMessageBox::simple()->show(L"Again?", MessageBoxStyle::YesNoCancel), UiButton::Cancel);
    expect(L"message", yes);
    EXPECT_EQ(QnHostMessageBox::simple()->show(L"Again?", MessageBoxStyle::YesNo), yes);
}

TEST_F(Documents, TellWhenAnotherDrawingTakesThePlaceOfTheirs)
{
    const TemporaryFolder folder;
    const std::string first = folder / "first.dwg", second = folder / "second.dwg";
    static std::vector<ZrString> closing;
    zrrxAddBuiltInModule(L"listener.zcx", [](ZrRx::AppMsgCode message, void*) {
        // The current document still has its old name when this message comes, so the name noted
        // is that of the drawing going away.
        if (message == ZrRx::DrawingClosing)
            closing.push_back(manager().curDocument()->fileName());
        return 0;
    });
    // first.dwg is saved last, so the drawing in front bears that name when the other one is
    // opened.
    type("SAVEAS\n\n" + second + "\nSAVEAS\n\n" + first + "\n");
    inCommand([] { zrrxLoadModule(L"listener.zcx", false); });
    journal.clear();
    inApplication([&] { // as hosts do that show one drawing at a time
        // Opens the file in the document that is already there. That is why the journal has
        // "destroyed" and "create started" but no "created".
        ZrDwgOpen(manager().curDocumentImp(), false, false, false, false).openDwgFile(zr::fromUtf8(second));
    });
    EXPECT_EQ(variable<std::string>(L"DWGNAME"), "second.dwg");
    EXPECT_EQ(closing, std::vector{zr::fromUtf8(first)});
    EXPECT_EQ(journal, (Journal{"destroyed", "create started", "to be activated"}));
    // Unloading sends the closing message too, so it has to come after the comparison of the list.
    inCommand([] { zrrxUnloadModule(L"listener.zcx"); });
}

TEST_F(Documents, StartInTheUnitsThatTheUserWants)
{
    for (const bool metric : {true, false}) {
        set(L"MEASUREINIT", metric);
        type("NEW\n.\n");
        // Text sizes follow the units: 2.5 in millimetres against 0.18 and 0.2 in inches. INSUNITS
        // says the same with 4 and 1.
        EXPECT_EQ(variable<double>(L"DIMTXT"), metric ? 2.5 : 0.18);
        EXPECT_EQ(variable<double>(L"TEXTSIZE"), metric ? 2.5 : 0.2);
        EXPECT_EQ(variable<int>(L"INSUNITS"), metric ? 4 : 1);
        EXPECT_EQ(variable<std::string>(L"DIMSTYLE"), metric ? "ISO-25" : "Standard");
        // Setting up the units must not count as a change by the user.
        EXPECT_EQ(variable<int>(L"DBMOD"), 0);
        type("AUDIT Yes\n"); // no drawing needs the usual name
        EXPECT_TRUE(hasSaid("Errors found: 0"));
        close();
    }
}

TEST_F(Documents, StartFromAnExchangeFileOfSomebodyElse)
{
    const TemporaryFolder folder;
    const std::string file = folder.path() + "/his.dxf";
    type("LINE 0,0 7,0 \nDXFOUT\n" + file + "\n16\nNEW\n" + file + "\n");
    // The new drawing takes the contents of the exchange file but not its name, and counts as
    // unchanged. The line of length 7 shows that the contents arrived.
    EXPECT_EQ(variable<int>(L"DWGTITLED"), 0);
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    type("LIST ALL \n");
    EXPECT_TRUE(hasSaid("Length: 7.0"));
}

TEST_F(Documents, TellToWhichSheetSetTheirLayoutBelongs)
{
    EXPECT_EQ(variable<std::string>(L"SSFOUND"), "");
    const OneSheetSet sets;
    // The set is known only while the object above lives. The name it gives ends in the current
    // layout, Model.
    EXPECT_EQ(variable<std::string>(L"SSFOUND"), "/sets/house.dst of Model");
}

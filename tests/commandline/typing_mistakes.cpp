/*
 * Types wrong, unknown, foreign and forbidden command names and checks what is proposed, run or
 * said instead. A mistake leaves a list of proposals behind, which lasts until something else
 * runs. A correction that was chosen often enough becomes an alias, which is stored and read again
 * at the next start. Other tests turn the corrections off, report them to a registered listener
 * and forbid a command through settings written before the program starts.
 */
#include "support/Drafting.h"
#include "support/own_home.h"

#include "commandline/typed_commands.h"
#include "pal/messages.h"
#include "registry/ZrPgpManager.h"
#include "reporting/usage_client.h"
#include "runtime/utf8.h"

using TypingMistakes = Drafting;

TEST_F(TypingMistakes, AreUnderstood)
{
    inCommand([] {
        const struct {
            const wchar_t* typed;
            const wchar_t* first;
            bool isClear;
        } cases[] = {
            {L"LNIE", L"LINE", true}, // two letters have changed places
            {L"_CIRCEL", L"_CIRCLE", true},
            {L"ERAS", L"ERASE", false},
            {L"DELETE", L"ERASE", true}, // a plain word, which runs where it is typed, not in scripts
            {L"X", L"", false},
            {L"QWERTZUI", L"", false}};
        // An empty expected name stands for no proposal at all, and then initialize must return no
        // more than 0. A leading underscore is put before the proposal again. ERASE is found for
        // ERAS, but not as a clear winner.
        for (const auto& [typed, first, isClear] : cases) {
            ZrApAutoCorrectList list;
            EXPECT_EQ(list.initialize(typed) > 0, *first != 0);
            EXPECT_EQ(list.items().empty() ? ZrString() : list.items()[0].value, first);
            // The length of what was typed tells which case has failed.
            EXPECT_EQ(list.hasClearWinner(), isClear) << ZrString(typed).size();
        }
    });
}

TEST_F(TypingMistakes, SetNoVariables)
{
    // A variable whose name goes on from the typed one must not be taken for what was meant, or
    // the next answer could change a setting.
    type("DRAWORDER\n"); // of which only DRAWORDERCTL goes on
    EXPECT_TRUE(hasSaid("Unknown command"));
    type("LINETYP\n"); // commands are found all the same
    EXPECT_TRUE(prompt().starts_with("[?/"));
    cancel();
}

TEST_F(TypingMistakes, BecomeAliases)
{
    newDrawing();
    // Three times the mistake is followed by the proposed command. After that CIRCLR starts CIRCLE
    // by itself, without a proposal.
    for (int times = 0; times < 3; ++times) {
        type("CIRCLR\n");
        EXPECT_TRUE(hasSaid("Similar names: CIRCLE"));
        type("CIRCLE\n0,0\n1\n");
    }
    type("CIRCLR\n");
    EXPECT_TRUE(prompt().starts_with("Center"));
    cancel();
    // Loading the alias files again shows that the correction was saved and isn't just held in
    // memory.
    inCommand([] { ZrPgpManager::instance()->loadPgpDocuments(); }); // as at the next start
    type("CIRCLR\n");
    EXPECT_TRUE(prompt().starts_with("Center"));
}

TEST_F(TypingMistakes, OfShortNamesAreTold)
{
    inCommand([] {
        // The correction is set directly and leads to a name that no command has. The message
        // names the target, so the user can see where DRS leads.
        ZrPgpManager::instance()
            ->getDoc(ZrPgpManager::kCorrections)
            ->setCommandsAliases({{L"DRS", L"DOORS"}});
    });
    type("DRS\n");
    EXPECT_TRUE(hasSaid("short for DOORS, which doesn't exist"));
}

TEST_F(TypingMistakes, AreForgottenWhenACommandHasRun)
{
    type("LNIE\n");
    EXPECT_FALSE(proposedCommands().empty());
    type("REGEN\n");
    EXPECT_TRUE(proposedCommands().empty()) << "Enter would take the first one";
    // A Lisp expression clears the proposals as well, not just a command.
    type("LNIE\n(+ 1 2)\n");
    EXPECT_TRUE(proposedCommands().empty());
}

TEST_F(TypingMistakes, AreProposedAsTheUserWants)
{
    // 11 is refused and the question comes again, so 2.5 answers it. Seconds are typed and
    // milliseconds are stored, hence 2500.
    type("-INPUTSEARCHOPTIONS\nR\nOFF\nD\n11\n2.5\n\n");
    EXPECT_TRUE(hasSaid("correct them: off"));
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(variable<int>(L"INPUTSEARCHDELAY"), 2500);
    type("CIRCEL\n");
    EXPECT_FALSE(hasSaid("Similar names"));
    // Turned on again, both for the check below and because the setting would outlast the test.
    type("-INPUTSEARCHOPTIONS\nR\nON\n\n");
    type("CIRCEL\n");
    EXPECT_TRUE(hasSaid("Similar names: CIRCLE"));
    type("DELTE\n"); // DELETE leads to a command and is none
    EXPECT_TRUE(hasSaid("Similar names: ERASE"));
}

// Who types "arrow" wants one, whether he presses Enter then or F1.
TEST_F(TypingMistakes, AreWordsForWhatIsWanted)
{
    const std::pair<const char*, const char*> cases[] = {{"arrow", "No command makes leaders"},
                                                         {"top", "What is drawn last lies on top"},
                                                         {"spreadsheets", "ATTEXT"}};
    for (const auto& [typed, told] : cases) {
        type(std::string(typed) + "\n");
        EXPECT_TRUE(hasSaid(told)) << typed;
        // There is no line break here: F1 looks up the word while it still stands in the line, and
        // Escape then clears it for the next case.
        type(typed);
        key(zr::Key::F1);
        EXPECT_TRUE(hasSaid(told)) << typed << " and F1";
        key(zr::Key::Escape);
    }
    type("2,2\n");
    EXPECT_FALSE(hasSaid("-ATTEXT")) << "one more point behind the last line is no word";
}

TEST_F(TypingMistakes, AreToldToWhoeverCounts)
{
    // Writes each transaction as one line: its name, a colon, the pairs and a line break.
    struct Client : ZrTallyUtil {
        bool isOperational() override { return counts; }
        void beginWaypointTransaction(Text name, bool) override { told += zr::toUtf8(name) + ":"; }
        void addStringAttToStateTrans(Text name, Text command) override
        {
            // Just names with LN are noted, which keeps the text short whatever other aliases are
            // loaded.
            if (ZrString(name).starts_with(L"LN"))
                told += " " + zr::toUtf8(name) + "=" + zr::toUtf8(command);
        }
        void endWaypointTransaction(Text, bool) override { told += "\n"; }
        bool counts = false;
        std::string told;
    } client;
    // The listener before it is kept and registered again below. The client is a local variable,
    // and the program must not hold a pointer to it after the test.
    ZrTallyUtil* const before = zredRegisterZrTALLY(&client);
    inApplication([&] {
        ZrPgpManager::instance()->getDoc(ZrPgpManager::kCorrections)->setCommandsAliases({{L"LNE", L"LINE"}});
        pgpLogSettings();
        // As long as isOperational says no, nothing may be told, not even an empty transaction.
        EXPECT_EQ(client.told, "");
        client.counts = true;
        pgpLogSettings();
    });
    zredRegisterZrTALLY(before);
    EXPECT_TRUE(client.told.starts_with("WPGP::ZORV:")) << client.told;
    // The line break before the name shows that the transaction before it was ended first.
    EXPECT_TRUE(client.told.find("\nWPGP::AUTOCORRECTUSERDB:") != std::string::npos);
    EXPECT_TRUE(client.told.find(" LNE=LINE") != std::string::npos);
}

// Whoever looks for a command that there isn't reads how to do it, and finds the command that helps.
TEST_F(TypingMistakes, AreAnsweredWithAnotherWay)
{
    type("RECTANG\n");
    EXPECT_TRUE(hasSaid("drawn with PLINE"));
    // The advice comes with a proposal that is marked as not sure, so that Enter alone doesn't
    // start it.
    EXPECT_EQ(proposedCommands(), std::vector<ZrString>{L"PLINE"});
    EXPECT_FALSE(isFirstProposalSure()) << "Enter would start a line that nobody expects";
    type("REC\n");
    EXPECT_EQ(proposedCommands(), std::vector<ZrString>{L"PLINE"});
    // The way the advice means: three relative steps and C close a rectangle of 4 by 3. Running
    // the command also clears the proposals.
    type("PLINE\n1,1\n@4,0\n@0,3\n@-4,0\nC\n");
    EXPECT_TRUE(proposedCommands().empty());
}

// The settings of the computer are read once, when the program starts.
static const std::string administrator =
    ownHome.write("XDG_CONFIG_DIRS/zorv/commands.reg",
                  "[HKEY_LOCAL_MACHINE\\Software\\Quenlark\\Zorvexa\\R25.0\\Kestova\\SubsetCommands]\n"
                  "\"1\"=\" ZG9udXQ= \"\n\"2\"=\"RUxM SVBTRQ==\"\n\"3\"=dword:1\n"); // donut

TEST_F(TypingMistakes, CommandsCanBeForbiddenOnAComputer)
{
    type("DONUT 1 2 0,0 \n");
    EXPECT_TRUE(hasSaid("forbidden DONUT"));
    // DBMOD stays 0 as long as the drawing is unchanged, so the refused command has drawn nothing.
    // ELLIPSE then shows that other commands still run and that the variable does change.
    EXPECT_EQ(variable<int>(L"DBMOD"), 0);
    type("ELLIPSE 0,0 2,0 1\n");
    EXPECT_NE(variable<int>(L"DBMOD"), 0);
}

// The program as people start it.
#include <array>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

// The inner quotes reach the shell, so a path with blanks stays one word. Adjacent literals are
// joined while compiling, which is why the macro has to expand to a string literal.
const std::string zorv = "\"" ZORV "\""; // for the shell

// What one start left behind. The code is the exit status as the shell reports it, from 0 to 255,
// and the output from run() holds standard output and standard error in the order they arrived.
struct Result {
    int code;
    std::string output;
};

// Gives each test a folder of its own and starts the real program in it through the shell.
// Everything in the folder, the profile included, lasts until the test ends, so that one run() can
// save a drawing or a setting and the next run() can look at it. The process id in the folder's
// name keeps test processes that run side by side apart. Tests within one process use the same
// name one after another, which works because the destructor removes the folder.
class Program : public testing::Test
{
protected:
    // Creating "home" creates the folder above it too. m_folder is declared last in the class, but
    // it has its value before this body runs.
    Program() { std::filesystem::create_directories(m_folder / "home"); }
    ~Program() override
    {
        // Removing the contents needs the right to write to the folder and to search it, so the
        // owner gets all rights back first. This touches the folder itself and nothing inside it.
        std::filesystem::permissions(m_folder, std::filesystem::perms::owner_all);
        std::filesystem::remove_all(m_folder);
    }

    // The arguments go into the shell's command line unquoted. One string can thus carry several
    // options and file names, or even shell syntax of its own. Relative names in arguments and
    // scripts are looked up in m_folder because of the "cd". The typed text is the program's
    // standard input, which ends after its last line, as when somebody closes the terminal.
    Result run(const std::string& arguments, const std::string& typed)
    {
        // Each call writes the file "typed" anew, so a test can't hand a script of that name to
        // run() as well.
        const auto input = file("typed", typed);
        // What lies in the home of whoever runs the tests changes nothing.
        const std::string command = "cd " + m_folder.string() + "; HOME=$PWD/home " + zorv + " -p " +
                                    (m_folder / "profile").string() + " " + arguments + " < " + input +
                                    " 2>&1";
        auto* pipe = popen(command.c_str(), "r");
        Result result{0, {}};
        std::array<char, 4096> buffer;
        // Reading goes on until the other side closes the pipe, and only then is the exit code
        // fetched. The byte count is passed along, so that zero bytes in the output don't cut it
        // short.
        while (const auto count = fread(buffer.data(), 1, buffer.size(), pipe))
            result.output.append(buffer.data(), count);
        // pclose() waits for the shell and returns a packed status, from which the macro takes the
        // exit code.
        result.code = WEXITSTATUS(pclose(pipe));
        return result;
    }

    // Writes a file below the test's folder and returns its whole path. A file of that name is
    // replaced, and folders within the name have to exist already. The stream is a temporary that
    // closes at the end of its statement, so everything is on disk before the path is returned.
    std::string file(const char* name, const std::string& content)
    {
        const auto path = m_folder / name;
        std::ofstream(path) << content;
        return path.string();
    }

    std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("zorv-program-" + std::to_string(getpid()));
};

// Compares bytes, so upper and lower case differ and letters outside ASCII have to be written here
// exactly as the program prints them in UTF-8.
bool contains(const Result& result, const char* text)
{
    return result.output.find(text) != std::string::npos;
}

} // namespace

TEST_F(Program, AnswersAndEnds)
{
    // QUIT comes after the unknown command, and still the exit code is 2: a refusal isn't
    // forgotten by ending properly.
    const auto typed = run("", "FOO\nQUIT\n");
    EXPECT_EQ(typed.code, 2);
    EXPECT_TRUE(contains(typed, "Unknown command \"FOO\"")) << typed.output;
    // Texts of drawings must not steer the terminal.
    const auto steering = run("", "(princ \"\\033]0;title\\007\")\n");
    // Each of the two control characters, 033 at the start and 007 at the end, comes out as one
    // question mark, while the printable text between them stays.
    EXPECT_TRUE(contains(steering, "?]0;title?")) << steering.output;
}

// The blank ends an answer, and the end of its line begins the command again.
TEST_F(Program, GoesOnWithListsOfPlacesThatAreLongerThanWhatIsReadAhead)
{
    // One circle from this line and 2100 from the loop make the 2101 that the script counts before
    // it exits with 5. Each added line has 7 bytes, so about 14,700 bytes lie behind the single
    // word CIRCLE. If the command weren't repeated for even one line, the count would differ and
    // the code would be 4.
    std::string typed = "CIRCLE 0,0 1 \n";
    for (int i = 0; i < 2100; ++i)
        typed += "5,0 2 \n";
    EXPECT_EQ(run("", typed + "(exit (if (= (sslength (ssget \"X\")) 2101) 5 4))\n").code, 5);
}

// What stands behind it was written for a command that goes well.
TEST_F(Program, StopsAScriptAtTheFirstRefusalAndNamesItsLine)
{
    // The job's first line succeeds and its second is refused. It is used below to see that a
    // refusal inside a script called by SCRIPT also stops the caller.
    const std::string house = m_folder / "house.dwg", job = file("job.scr", "POINT 1,1\nCIRCLE 0,0 wide\n");
    // Each entry takes the place of the third line of the script below. They fail in different
    // ways: unknown words, wrong answers, selections with nothing fit for the command, errors in
    // expressions, missing files, and lines with a colon.
    const std::string refused[] = {"STUHL",
                                   "CIRCLE 0,0 wide",
                                   "CIRCLE 0,0 5 5",
                                   "CIRCLE cen 50,50",
                                   "-LAYER M a/b",
                                   "MOVE 50,50 ",
                                   "UNION ALL ",
                                   "(car 5)",
                                   "(command \"CIRCLE\" \"0,0\" \"wide\")",
                                   "(setvar \"CTAB\" \"Nosuch\")",
                                   "-LAYOUT S Nosuch",
                                   "OPEN /nowhere/hut.dwg",
                                   "SCRIPT " + job,
                                   ":open /nowhere/hut.dwg",
                                   ":window 9",
                                   ":dance"};
    for (const std::string& line : refused) {
        // Without the file from the round before, what is counted at the end can only come from
        // this round's SAVEAS.
        std::filesystem::remove(house);
        const auto result =
            run("", "LINE 0,0 5,5 \nSAVEAS 2018 " + house + "\n" + line + "\nERASE ALL \nQSAVE\n(exit 0)\n");
        EXPECT_EQ(result.code, 2) << result.output;
        EXPECT_TRUE(contains(result, "standard input:3: ")) << result.output;
        // A second start looks at the saved file. Had the script gone on, ERASE ALL and QSAVE
        // would have left it empty; the one line that is found proves that neither took effect.
        EXPECT_TRUE(contains(run(house, "SELECT ALL\n\n"), "1 found")) << line;
    }
}

TEST_F(Program, TellsByItsExitCodeWhetherAScriptWasDone)
{
    // Each script stands beside its exit code. A command left open at the end gives 2, as does an
    // expression without its closing bracket. An explicit exit wins, so "(exit 7)" gives 7 and
    // ":dance" behind it is never read. In the layer row, purging removes Doors, so the search
    // finds nothing and the exit with 3 is skipped. In the last row tabs separate answers like
    // blanks: two line segments and one text make 3, and 9 would mean that the tab within the text
    // didn't become a blank.
    const std::pair<std::string, int> rows[] = {
        {"\xEF\xBB\xBF; LINE isn't finished\nLINE\n0,0\n1,1\n\n", 0},
        {"LINE 0,0 5,5\n", 2},
        {"CIRCLE 0,0\n:new\n", 2}, // the same, in a drawing that it leaves
        {"(list 5\n", 2},
        {"SHELL\nfalse\n", 2},
        {"(alert \"All is well\")\n", 0},
        {"(defun c:a () (getpoint))\nA\n:key Escape\n", 0},
        {"(try-call '(lambda () (command \"_CIRCLE\" \"0,0\" \"wide\")) nil)\n", 0},
        {"(exit 7)\n:dance\n", 7},
        {"ERASE ALL\n\n", 0},
        {"-LAYER N Walls,Doors M \"Outer walls\" S Walls \n-PURGE LA * N\n"
         "(if (tblsearch \"LAYER\" \"Doors\") (exit 3))\n",
         0},
        // Columns of a spreadsheet.
        {"LINE\t0,0\t10,5\t\t20,20\n\nTEXT 0,0 5 0 Raum\t101\n"
         "(exit (if (= (cdr (assoc 1 (entget (entlast)))) \"Raum 101\") (sslength (ssget \"X\")) 9))\n",
         3}};
    for (const auto& [script, code] : rows) {
        // The script comes from a file and standard input is empty, so no answer can come from
        // anywhere else.
        const auto result = run("-s " + file("script", script), "");
        EXPECT_EQ(result.code, code) << script << result.output;
    }
}

// Half of the commands had made files called "Pläne\\Haus.pdf" beside the folder.
TEST_F(Program, FindsFoldersAsOtherSystemsNameThem)
{
    // The folder is made with a capital letter, while the script below asks for it with a small
    // one and with backslashes.
    const auto folder = m_folder / "Pläne";
    std::filesystem::create_directories(folder);
    // Here a backslash is an ordinary character, so this is one file directly in the test's folder
    // and not a file in a folder "Alt".
    file("Alt\\Haus.stl", "old");
    const std::string name = m_folder.string() + "\\pläne\\Haus",
                      known = m_folder.string() + "/Alt\\Haus.stl";
    const auto result =
        run("", "BOX 0,0 1,1 1\nSAVE " + name + "\nSTLOUT ALL  B " + name + "\nSTLOUT ALL  B " + known +
                    "\n-PLOT\n\n\n\n\n" + name + "\n\n\n:picture " + name + ".png\n(close (open \"" +
                    (m_folder / "pläne").string() + "\\\\Haus.txt\" \"w\"))\n:open " + name +
                    ".dwg\nSTLOUT ALL  B C:\\Haus\n");
    for (const char* ending : {".dwg", ".stl", ".pdf", ".png", ".txt"})
        EXPECT_TRUE(exists(folder / (std::string("Haus") + ending))) << ending << result.output;
    // The old content has 3 bytes, so a larger file shows that STLOUT wrote to this very name,
    // backslash included, rather than looking for a folder "Alt".
    EXPECT_GT(file_size(std::filesystem::path(known)), 3u);
    EXPECT_TRUE(contains(result, "C:/Haus.stl can't be written")) << result.output;
}

// Some systems write "u" and the dots above it as two characters.
TEST_F(Program, TakesLettersWithMarksForTheSameHoweverTheyAreWritten)
{
    // Both strings are the same word to a reader: the first has a plain "u" followed by a
    // combining mark, the second has the single letter. The literals are split because "c" is also
    // a hexadecimal digit and would otherwise be taken into the escape before it.
    const std::string apart = "Ku\xCC\x88"
                              "che",
                      one = "K\xC3\xBC"
                            "che",
                      folder = m_folder.string() + "/";
    // The first point lies on the layer that a new drawing starts with, the second on the layer
    // whose name is written with two characters. Only the second may be counted below.
    run("", "POINT 1,1\n-LAYER M " + apart + " \nPOINT 2,2\nDXFOUT " + folder + "plan\n\nSAVE\n" + folder +
                "plan.dwg\n");
    // The files get the two-character spelling on disk, whatever the program would have chosen,
    // and are then asked for by the other one.
    for (const char* ending : {".dwg", ".dxf"})
        std::filesystem::rename(folder + "plan" + ending, folder + apart + ending);
    const std::string count = "(exit (sslength (ssget \"X\" '((8 . \"" + one + "\")))))\n";
    // The drawing has one point on the layer, so the count is 1. The DXF file starts with the same
    // one and gets another after the layer is set by its other spelling, which makes 2. A wrong
    // match would create a second layer or find no file.
    EXPECT_EQ(run("", ":open " + folder + one + ".dwg\n" + count).code, 1);
    EXPECT_EQ(run("", "OPEN " + folder + one + ".dxf\n-LAYER S " + apart + " \nPOINT 3,3\n" + count).code, 2);
    EXPECT_EQ(run("", "-XREF A " + folder + one + " 0,0 1 1 0\n(exit (if (tblsearch \"BLOCK\" \"" + one +
                          "\") 5 4))\n")
                  .code,
              5);
    // This exports under the one-character name while a file with the two-character name is there.
    // The existing file has to be the one that is written, so no second file may appear.
    run("", "POINT 1,1\nDXFOUT " + folder + one + "\n\n");
    EXPECT_FALSE(exists(std::filesystem::path(folder + one + ".dxf"))) << "it looks the same";
}

TEST_F(Program, ReadsOldTextsAsTheLanguageOfTheUserWroteThem)
{
    // One byte for each letter, in the encoding that the message below names. The output has to
    // show the same words in UTF-8.
    const std::string wall = "\xD1\xF2\xE5\xED\xE0", door = "\xC4\xE2\xE5\xF0\xFC";
    file("old.dxf",
         "0\nSECTION\n2\nENTITIES\n0\nTEXT\n10\n0\n20\n0\n40\n1\n1\n" + wall + "\n0\nENDSEC\n0\nEOF\n");
    const auto script = file("old.scr", "DXFIN old.dxf\nTEXT 0,5 1 0 " + door + "\nLIST ALL \n");
    const char* const before = std::getenv("LC_ALL");
    // The text is copied before setenv() because the pointer from getenv() may no longer be valid
    // afterwards. From then on the pointer is used only to tell whether there was a value.
    const std::string language = before ? before : "";
    setenv("LC_ALL", "ru_RU.UTF-8", 1);
    const Result result = run("-s " + script, "");
    // The environment belongs to the whole test process and is passed on to every program it
    // starts, so it is put back before anything is checked. A variable that wasn't set is removed,
    // which isn't the same as setting it to nothing.
    before ? setenv("LC_ALL", language.c_str(), 1) : unsetenv("LC_ALL");
    for (const char* const text :
         {"Стена", "Дверь", "The file doesn't say how its letters are encoded. They are read as ANSI_1251",
          "old.scr doesn't say how"})
        EXPECT_TRUE(contains(result, text)) << text << result.output;
}

TEST_F(Program, GoesOnWhenNobodyReadsWhatItSays)
{
    // Each printed line has 23 bytes, so 5000 of them make 115,000, more than the 64 KiB that a
    // pipe usually holds on Linux. The program therefore can't leave everything in the pipe and
    // must meet the end of its reader before it gets to SAVEAS.
    const auto script =
        file("script", "(repeat 5000 (princ \"more than a pipe holds\\n\"))\nPOINT 1,1\nSAVEAS\n\n" +
                           (m_folder / "house").string() + "\n");
    const std::string program = zorv + " -p " + (m_folder / "profile").string() + " -s " + script;
    // A pipeline returns the status of its last command, so the 0 is that of "head". Whether the
    // program went on is shown by the drawing, which the script saves after all the printing.
    EXPECT_EQ(std::system((program + " | head -1 > " + (m_folder / "said").string()).c_str()), 0);
    EXPECT_TRUE(std::filesystem::exists(m_folder / "house.dwg"));
}

TEST_F(Program, ReplacesWhatAScriptWroteTheNightBefore)
{
    const auto plan = (m_folder / "plan.dxf").string();
    // The second pass meets the file of the first and gives the same answers. It has to end with 0
    // and not stop at a question about replacing the file.
    for (const char* radius : {"5", "7"})
        EXPECT_EQ(run("", std::string("CIRCLE 0,0 ") + radius + "\nDXFOUT\n" + plan + "\n\n").code, 0);
    // Group 40 of a circle is its radius, so 7.0 proves that the file holds the second circle and
    // not the first.
    const auto again = run("", "DXFIN\n" + plan + "\n(cdr (assoc 40 (entget (entlast))))\n");
    EXPECT_TRUE(contains(again, "\n7.0\n")) << again.output;
}

// With and without the empty line by which a person ends.
TEST_F(Program, WritesOneLineOfTextForAScript)
{
    // Three texts, one attribute definition and one circle make the 5 objects. Were a text to go
    // on asking for further lines, it would swallow the commands behind it and the count would be
    // smaller. What follows the semicolon is a remark, so "erase all" erases nothing. Entry 1 of
    // the selection is the text "three", behind the circle, and its group 72 tells how it is
    // aligned, after a text that was centred.
    const Result result = run("", "TEXT 1,1 1 0 one line\n-ATTDEF  TAG What now?\nValue\n0,9 1 0\n"
                                  "TEXT J MC 1,5 1 0 two\n\nTEXT 1,7 1 0 three\nCIRCLE 0,0 5\n"
                                  "(setq a 1) ; erase all\n(assoc 72 (entget (ssname (ssget \"X\") 1)))\n"
                                  "(list (sslength (ssget \"X\")) 'objects)\n");
    EXPECT_TRUE(contains(result, "(5 OBJECTS)")) << result.output;
    EXPECT_TRUE(contains(result, "(72 . 0)")) << result.output; // written from the left again
    EXPECT_EQ(result.code, 0);
}

TEST_F(Program, LeavesNoCopiedObjectsBehind)
{
    const auto copied = run("", "LINE 0,0 5,5 \nCOPYCLIP ALL\n\nPASTECLIP 1,1\n");
    // This makes sure that something was really copied and pasted. Otherwise the empty folder
    // below would prove nothing.
    EXPECT_FALSE(contains(copied, "nothing to paste")) << copied.output;
    for (const auto& file : std::filesystem::directory_iterator(m_folder / "profile/state/zorv/tmp"))
        EXPECT_NE(file.path().extension(), ".dwg") << file.path();
}

TEST_F(Program, RunsAScriptInEachDrawing)
{
    const auto house = (m_folder / "house.dwg").string(), hut = (m_folder / "hut.dwg").string();
    // The second line is drawn into what was already saved as the house, so the house has 1 object
    // and the hut has 2.
    run("", "LINE 0,0 5,5 \nSAVEAS\n\n" + house + "\nLINE 0,0 9,5 \nSAVEAS\n\n" + hut + "\n");
    const std::string typed =
        "DWGNAME\nCIRCLE 0,0 5\nQSAVE\n(if (= (getvar \"DWGNAME\") \"house.dwg\") (exit 7))\n";
    // The same lines are given once as a file and once through standard input, where "-" stands
    // for the script. Either way they have to run from the start in both drawings, so input that
    // can be read only once must be kept for the second.
    for (const auto& arguments : {"-s " + file("script", typed), std::string("-s -")}) {
        const auto result = run(arguments + " " + house + " " + hut, typed);
        EXPECT_TRUE(contains(result, "DWGNAME = \"house.dwg\"")) << result.output;
        EXPECT_TRUE(contains(result, "DWGNAME = \"hut.dwg\"")) << result.output;
        // The house exits with 7 and the hut ends with 0. An exit ends the script for its own
        // drawing and not for the next one.
        EXPECT_EQ(result.code, 7) << "of the worst";
    }
    // Each of the two passes adds one circle to each drawing and saves it: 1 + 2 = 3 in the house
    // and 2 + 2 = 4 in the hut.
    EXPECT_TRUE(contains(run(house, "SELECT ALL\n\n"), "3 found"));
    EXPECT_TRUE(contains(run(hut, "SELECT ALL\n\n"), "4 found"));
}

// Folders of projects have drawings of the same name, and links to one another.
// Of the fonts, blocks and pictures there, another project has its own.
TEST_F(Program, TellsWhatItTakesFromTheFolderWhereItWasStarted)
{
    const std::string plan = m_folder / "house" / "plan.dwg";
    std::filesystem::create_directory(m_folder / "house");
    // COMPILE below turns this into office.shx in the folder of the start, which is where the
    // drawing's text style finds its font at first.
    file("office.shp", "*0,4,OFFICE\n6,2,0,0\n*65,3,A\n014,010,0\n");
    run("", "COMPILE\noffice.shp\nCIRCLE 0,0 1\nSAVEAS\n\ndoor.dwg\nSAVEAS\n\nhouse/door.dwg\n"
            "-STYLE\nOFFICE\noffice.shx\n0\n1\n0\nN\nN\nTEXT 0,0 1 0\nA\nSAVEAS\n\n" +
                plan + "\n");
    // The program is started one folder above the drawing. The font exists only there, and
    // door.dwg exists in both places, so each gets its own message.
    const auto here = run(plan, "-INSERT door\n9,9 1 1 0\n");
    EXPECT_TRUE(contains(here, "office.shx isn't beside the drawing. The one in")) << here.output;
    EXPECT_TRUE(contains(here, "Another one of that name lies beside the drawing")) << here.output;
    // Now the font lies beside the drawing and the only door.dwg left is there too. Nothing is
    // taken from the folder of the start any more, so neither message may appear.
    std::filesystem::rename(m_folder / "office.shx", m_folder / "house" / "office.shx");
    std::filesystem::remove(m_folder / "door.dwg");
    const auto beside = run(plan, "-INSERT door\n9,9 1 1 0\n");
    EXPECT_FALSE(contains(beside, "beside the drawing")) << beside.output;
}

TEST_F(Program, TellsWhereOneDrawingTakesThePlaceOfAnother)
{
    const std::string plot = "-PLOT\n\n\n\n\n" + (m_folder / "plan.pdf").string() + "\n\n\n";
    for (const char* const folder : {"a", "b"}) {
        std::filesystem::create_directories(m_folder / folder);
        run("", "LINE 0,0 5,5 \nSAVEAS\n\n" + (m_folder / folder / "plan.dwg").string() + "\n");
    }
    for (const std::string& job : {plot, "DXFOUT\n" + (m_folder / "plan.dxf").string() + "\n\n"}) {
        // Both drawings are called plan.dwg and the job writes to one fixed name, so the second
        // would replace what the first has just made. The message has to name the folder as well,
        // since the file names alone are equal.
        const auto both = run("-s - a/plan.dwg b/plan.dwg", job);
        EXPECT_TRUE(both.code == 2 && contains(both, "a/plan.dwg, and holds this drawing")) << both.output;
        // The same clash within a single script that opens one drawing after the other.
        EXPECT_EQ(run("-s -", ":open a/plan.dwg\n" + job + ":open b/plan.dwg\n" + job).code, 2);
        // Running the job twice in one drawing replaces its own result, which counts as success.
        EXPECT_EQ(run("-s - a/plan.dwg", job + job).code, 0) << "it is its own";
    }
    std::filesystem::create_directories(m_folder / "plots");
    const auto sheets =
        run("-s - a/plan.dwg b/plan.dwg", "PUBLISH\n\nFiles\n" + (m_folder / "plots").string() + "\n");
    // When sheets are published as files into a folder, the program chooses the names itself, so
    // the second gets a number instead of being refused.
    EXPECT_TRUE(std::filesystem::exists(m_folder / "plots/plan-Layout1 (2).pdf")) << sheets.output;
}

TEST_F(Program, StopsAJobWithTheDrawingThatItWorksOnAndTellsWhatIsLeft)
{
    for (const char* const name : {"a.dwg", "b.dwg"})
        run("", "POINT 1,1\nSAVEAS\n\n" + (m_folder / name).string() + "\n");
    // The file "begun" is the sign that the job is under way. The long loop behind it leaves time
    // to stop the program before QSAVE is reached.
    file("job", "POINT 2,2\n(progn (setq f (open \"begun\" \"w\")) (write-line \"a\" f) (close f))\n"
                "(repeat 100000000 (setq i 1))\nQSAVE\n");
    // The arguments bring shell commands along. The program runs in the background, the loop waits
    // up to 300 times 0.1 seconds for "begun", and then the program is told to end and is waited
    // for. The "#" turns what run() appends into a remark, which is why the redirection of errors
    // is repeated here.
    const auto stopped =
        run("-s job a.dwg b.dwg 2>&1 & p=$!; for i in $(seq 300); do test -s begun && break; "
            "sleep 0.1; done; kill $p; wait $p #",
            "");
    EXPECT_TRUE(contains(stopped, "b.dwg: the script hasn't begun")) << stopped.output;
    // The second point was drawn but never saved, so the file still has its first one alone.
    EXPECT_TRUE(contains(run("a.dwg", "SELECT ALL\n\n"), "1 found"));
}

// As many as a night's job may open without closing any, in small.
TEST_F(Program, OpensMoreDrawingsThanTheUsualLimitOfFilesAllows)
{
    run("", "POINT 1,1\nSAVEAS\n\nplan.dwg\n");
    std::string job;
    for (int i = 0; i < 25; ++i) {
        const std::string name = "plan" + std::to_string(i) + ".dwg";
        std::filesystem::copy_file(m_folder / "plan.dwg", m_folder / name);
        job += "OPEN\n" + name + "\nPOINT 2,2\nQSAVE\n";
    }
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    // Only the soft limit is lowered. A process may raise that again up to the hard limit, whereas
    // a lowered hard limit couldn't be undone without special rights. The started program inherits
    // both.
    const rlimit few{60, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    const auto opened = run("", job);
    // The limit is put back before the check, so that neither a report of a failure nor later
    // tests work under it.
    setrlimit(RLIMIT_NOFILE, &usual);
    EXPECT_EQ(opened.code, 0) << opened.output;
}

TEST_F(Program, GoesOnWithTheNextDrawingOfItsCommandLine)
{
    const auto house = (m_folder / "house.dwg").string();
    run("", "LINE 0,0 5,5 \nSAVEAS\n\n" + house + "\n");
    const std::string jobs = "-s " + file("job", "DWGNAME\n") + " ";
    // The link points to its own name, so following it never arrives at a file.
    std::filesystem::create_symlink("round.dwg", m_folder / "round.dwg"); // leads nowhere, either
    // The unusable drawings stand between two usable ones. They make the exit code 2 without
    // keeping the script from the house.
    const auto all = run(jobs + house + " /nowhere/hut.dwg round.dwg " + house, "");
    EXPECT_EQ(all.code, 2);
    EXPECT_TRUE(contains(all, "/nowhere/hut.dwg: it isn't there")) << all.output;
    EXPECT_TRUE(contains(all, "DWGNAME = \"house.dwg\"")) << all.output;
}

TEST_F(Program, TellsPlainlyWhatItCantUse)
{
    // Each start has to end with 2 and a message that fits the cause. "rihgt" is misspelt on
    // purpose. Two of the scripts have QUIT behind the bad line, and that must not turn the code
    // into 0. Their last lines have no line end.
    const struct {
        std::string arguments;
        const char* says;
    } rows[] = {{"-x", "usage"},
                {"-w 0x100", "usage"},
                {"-s", "usage"},
                {"-s /nowhere/script", "can't be read"},
                {"/nowhere/house.dwg", "there is no drawing"},
                {"-s " + file("script", ":dance\nQUIT"), "not understood"},
                {"-s " + file("clicks", ":click 5 5 rihgt\nQUIT"), "not understood"},
                {"-s " + file("opens", ":open /nowhere/house.dwg"), "there is no file"}};
    for (const auto& row : rows) {
        const auto result = run(row.arguments, "");
        EXPECT_EQ(result.code, 2) << row.arguments;
        EXPECT_TRUE(contains(result, row.says)) << row.arguments << ": " << result.output;
    }
}

// Whoever looks in the morning sees it by the exit code, whichever way it was typed.
TEST_F(Program, TellsAScriptWhatWasNotDone)
{
    // Each entry follows the line from 0,0 to 10,0 and the text at 0,20 that codeOf() draws first.
    // That is why 50,50 hits nothing, 5,0 hits the line, and UNION ALL finds objects but no
    // solids.
    const char* const refused[] = {"-XREF A nofile.dwg\n",
                                   "-LINETYPE L x nofile.lin\n\n",
                                   "-VIEW R nosuch\n",
                                   "SETVAR NOSUCH\n",
                                   "-LAYER LO 0\n\nERASE ALL\n\n",
                                   "UNION ALL\n\n",
                                   "REVOLVE 0,20\n\n",
                                   "XCLIP ALL\n\n",
                                   "ERASE 50,50\n\n\n",
                                   "MOVE W 50,50 60,60\n\n",
                                   "SELECT G nosuch\n\n",
                                   "CVSHOW 5,0\n\n",
                                   "ERASE ALL\n\nJOIN ALL\n\n", // nothing is left for it
                                   "LINE 0,5 9,5 \nPEDIT 5,0\nY\nJ\n5,5\n\n\n",
                                   "CIRCLE 5,5 2\nSTRETCH C 6,3 9,9\n\n0,0 20,0\n",
                                   "-LAYOUT S Layout1\nCIRCLE 5,5 2\nVPEDIT L\n\n",
                                   "-LAYOUT S Layout1\nCIRCLE 5,5 2\nVPLAYER F 0\nS L\n\n\n",
                                   "OOPS\n"};
    // The counterparts, which must not be taken for failures. OOPS is fine after an ERASE, though
    // it is refused above without one, and ERASE ALL in an empty drawing counts as done.
    const char* const done[] = {"-LAYER M New\n\n", "ERASE ALL\n\nOOPS\n", "ERASE ALL\n\nERASE ALL\n\n",
                                "BOX 0,0 5,5 5\nMASSPROP L\n\nN\n"};
    const auto codeOf = [&](const std::string& typed) {
        return run("", "LINE 0,0 10,0 \nTEXT 0,20 1 0 word\n" + typed).code;
    };
    for (const char* const typed : refused)
        EXPECT_EQ(codeOf(typed), 2) << typed;
    for (const char* const typed : done)
        EXPECT_EQ(codeOf(typed), 0) << typed;
    // With CMDECHO at 0 the command prints less, but its failure still has to reach the exit code.
    EXPECT_EQ(codeOf("(setvar \"CMDECHO\" 0)\n(command \"_.UNION\" \"_ALL\" \"\")\n"), 2)
        << "a silent program";
    const std::string town = m_folder / "town.dwg", plan = m_folder / "plan.dwg";
    // The plan refers to the town by an external reference. Saving it has to succeed with 0 while
    // the town is there, or the failures below would have another cause.
    EXPECT_EQ(codeOf("SAVEAS 2018 " + town + "\n:close\n:new\n-XREF A " + town + "\n0,0 1 1 0\nSAVEAS 2018 " +
                     plan + "\n"),
              0);
    // With the town gone, the plan itself can still be read. Opening, attaching and inserting it
    // must each report what is missing inside it.
    std::filesystem::remove(town);
    for (const std::string& typed :
         {":open " + plan, "-XREF A " + plan + "\n0,0 1 1 0", "-INSERT " + plan + "\n0,0 1 1 0"})
        EXPECT_EQ(codeOf(typed + "\n"), 2) << "the town is missing: " << typed;
}

// Between commands blocks are drawn anew whose labels have changed, and hatches follow what is drawn anew.
TEST_F(Program, RedoesStepsOfHatchesBesideLabelsThatTellAnArea)
{
    // The label shows the area of the first circle through a field that holds the circle's handle,
    // so SCALE changes the label's text as well. Both steps are undone and then redone by one
    // MREDO 2. The updates that happen between commands must not cut off what can be redone, and
    // the output has to name both steps. In the raw string each line end is an Enter, and the
    // doubled backslashes reach the program as they stand.
    const auto result = run("", R"(CIRCLE 4,5 2
(setq circle (cdr (assoc 5 (entget (entlast)))))
(entmake (list '(0 . "TEXT") '(10 3 5 0) '(40 . 0.4) (cons 1 (strcat "%<\\ZrObjProp Object(%<\\_ObjId " circle ">%).Area>%"))))
-BLOCK LABEL
0,0
L

-INSERT LABEL 0,0 1 1 0
CIRCLE 5,5 2
HATCH 5.5,5

MOVE ALL  0,0 1,1
SCALE ALL  3,3 0.8
U
U
MREDO 2
)");
    EXPECT_TRUE(contains(result, "\nMOVE SCALE")) << result.output;
}

TEST_F(Program, ExplainsItsOptions)
{
    // The first pair is spelled out so that the list has a type, and the second is converted to
    // it.
    for (const auto& [option, says] : {std::pair("-h", "-p PROFILE_FOLDER "), {"--version", "25"}}) {
        const auto result = run(option, "");
        EXPECT_EQ(result.code, 0) << option;
        EXPECT_TRUE(contains(result, says)) << result.output;
    }
}

TEST_F(Program, GivesNewDrawingsOtherNamesThanOpenFilesHave)
{
    const std::string saved = (m_folder / "Drawing1.dwg").string();
    run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + saved + "\n");
    // The file is opened under the name that a new drawing would get first, so the new one has to
    // move on to the next number.
    const auto result = run(saved, ":new\nDWGNAME\n");
    EXPECT_TRUE(contains(result, "DWGNAME = \"Drawing2.dwg\"")) << result.output;
}

// The symbol was changed in one window, and fetched in the other.
TEST_F(Program, TellsThatAnotherDrawingHoldsWhatItsFileLacks)
{
    const std::string lamp = (m_folder / "lamp.dwg").string();
    // Saves a circle as the lamp, attaches it to a new drawing, then makes the change in window 1,
    // where the lamp is open, and runs the script in window 2. The change isn't saved, so the file
    // and the open drawing differ while the script runs. Removing the file first lets each call
    // begin alike.
    const auto runAfter = [&](const std::string& change, const std::string& script) {
        std::filesystem::remove(lamp);
        const std::string open =
            "CIRCLE 0,0 5\nSAVEAS 2018\n" + lamp + "\n:new\n-XREF A " + lamp + "\n0,0 1 1 0\n";
        return run("-s " + file("script", open + ":window 1\n" + change + ":window 2\n" + script), "");
    };
    // Five ways to take something from the lamp's file: inserting, reloading, fetching layouts,
    // fetching layers, and using it as a template. Each has to tell that the open drawing is ahead
    // of the file.
    for (const std::string& fetches :
         {"-INSERT new=" + lamp + "\n0,0 1 1 0\n", std::string("-XREF R lamp\n"),
          "-LAYOUT T " + lamp + "\n*\n", "-LAYER A I " + lamp + "\n", "NEW\n" + lamp + "\n"}) {
        const Result result = runAfter("CIRCLE 0,0 20\n", fetches);
        EXPECT_TRUE(contains(result, "lamp.dwg is open here with changes")) << fetches << result.output;
    }
    const std::string plot = "-PLOT N\nModel\n\n\n" + (m_folder / "plan.pdf").string() + "\nN\nY\n";
    for (const std::string change : {"CIRCLE 0,0 20\n", "ZOOM E\n"}) {
        const Result result = runAfter(change, plot);
        // A new circle makes the plotted reference out of date, so the message is expected. ZOOM E
        // changes only the view, and then there must be none.
        EXPECT_EQ(contains(result, "plotted as they were: lamp"), change != "ZOOM E\n") << result.output;
    }
}

TEST_F(Program, GoesToADrawingThatIsOpenAlready)
{
    const auto house = (m_folder / "house.dwg").string();
    // After ":new" the house is still open in the first window, and OPEN has to lead back there.
    // "in use" would mean that the program had run into its own hold on the file.
    const auto result =
        run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + house + "\n:new\nOPEN\n" + house + "\nDWGNAME\nQUIT\n");
    EXPECT_TRUE(contains(result, "DWGNAME = \"house.dwg\"")) << result.output;
    EXPECT_FALSE(contains(result, "in use")) << result.output;
    EXPECT_FALSE(contains(result, "CLOSE")) << "nobody has typed it: " << result.output;
}

TEST_F(Program, PublishesAListOfSheetsFromItsEmptyFirstDrawing)
{
    const auto path = [this](const char* name) { return (m_folder / name).string(); };
    // "Keep" stores the list of sheets as list.dsd, which the next start reads.
    run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + path("house") + "\nPUBLISH\n\nKeep\n" + path("list") + "\nO\n" +
                path("a.pdf") + "\n");
    const auto result = run("", "PUBLISH\n" + path("list.dsd") + "\n" + path("b.pdf") + "\nDWGNAME\n");
    EXPECT_TRUE(std::filesystem::exists(path("b.pdf"))) << result.output;
    // Publishing opens the house for its sheet, but the command must end in the drawing where it
    // was typed.
    EXPECT_TRUE(contains(result, "DWGNAME = \"Drawing1.dwg\"")) << result.output;
}

TEST_F(Program, MissesNoPictureThatNoPublishedSheetShows)
{
    const auto path = [this](const char* name) { return (m_folder / name).string(); };
    run("-s " + file("write", "CIRCLE 5,5 2\n:picture " + path("photo.png") + "\n"), "");
    // The picture is attached while "aids" is the current layer. Layer 0 is made current before
    // "aids" is frozen, because the current layer can't be frozen. The line on layer 0 gives the
    // sheet something to show.
    run("", "-LAYER M aids \nIMAGEATTACH " + path("photo.png") +
                "\n0,0\n10\n0\n-LAYER S 0 F aids \nLINE 1,1 2,1\n\n" + "SAVEAS\n\n" + path("house") +
                "\nPUBLISH\n\nKeep\n" + path("list") + "\nO\n" + path("a.pdf") + "\n");
    // The picture goes missing after the list was made. Its layer is frozen, so the sheet looks
    // the same without it and the exit code has to stay 0.
    std::filesystem::remove(path("photo.png"));
    const auto result =
        run("-s " + file("job", "PUBLISH\n" + path("list.dsd") + "\n" + path("b.pdf") + "\n"), "");
    EXPECT_TRUE(std::filesystem::exists(path("b.pdf"))) << result.output;
    EXPECT_EQ(result.code, 0) << result.output;
}

// An office's evening lists: each is on paper before the next line changes the drawing, and a plan that was
// renamed meanwhile holds up nobody.
TEST_F(Program, PublishesSheetsOfOtherDrawingsBeforeItGoesOn)
{
    const auto path = [this](const char* name) { return (m_folder / name).string(); };
    run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + path("house") + "\n");
    // The missing drawing comes first in the list, so the sheet of the house is reached only if
    // the program goes on after it.
    const auto list = file("list.dsd", "[DWF6Sheet:Gone]\nDWG=gone.dwg\nLayout=Model\n"
                                       "[DWF6Sheet:House]\nDWG=house.dwg\nLayout=Model\n");
    const auto publish = [&](const char* pages) { // and count it if it's there
        return "(command \"PUBLISH\" \"" + list + "\" \"" + path(pages) + "\") (if (findfile \"" +
               path(pages) + "\") (setq n (1+ n)))";
    };
    const auto result =
        run("-s " + file("script", "PUBLISH\n" + list + "\n" + path("a.pdf") + "\n(progn (setq n 3) " +
                                       publish("b.pdf") + publish("c.pdf") + " (exit n))\n"),
            "");
    // The counter starts at 3 and rises by 1 for each PDF that is already there when the next
    // expression runs: 3 + 1 + 1 = 5. Were publishing put off until the script ends, the code
    // would be 3.
    EXPECT_EQ(result.code, 5) << result.output;
    EXPECT_TRUE(std::filesystem::exists(path("a.pdf"))) << result.output;
}

TEST_F(Program, WritesNoSheetOrPictureOverWhatTheDrawingShows)
{
    const auto part = (m_folder / "part.dwg").string(), photo = (m_folder / "photo.png").string();
    run("-s " + file("make", "CIRCLE 5,5 2\nSAVEAS\n\n" + part + "\n:picture " + photo + "\n"), "");
    // Joins the bytes of both files, so that one comparison shows whether either was touched.
    const auto contents = [&] {
        std::string all;
        for (const auto& name : {part, photo}) {
            std::ifstream stream(name, std::ios::binary);
            all.append(std::istreambuf_iterator<char>(stream), {});
        }
        return all;
    };
    const std::string before = contents();
    // The drawing attaches both files first. The line added to it then tries to write over one of
    // them, and has to end with 2 and leave the bytes as they were.
    const std::string shown = "-XREF A " + part + "\n0,0 1 1 0\nIMAGEATTACH " + photo + "\n0,0\n10\n0\n";
    for (const auto& line : {"-LAYOUT SAveas Layout1 " + part, ":picture " + photo}) {
        const auto result = run("-s " + file("script", shown + line + "\n"), "");
        EXPECT_EQ(result.code, 2) << result.output;
        EXPECT_EQ(contents(), before) << line;
    }
}

TEST_F(Program, TellsWhichFilesAnOpenedDrawingMisses)
{
    const auto house = (m_folder / "house.dwg").string();
    const auto opens = "-s " + file("open", ":open " + house + "\n");
    // How each kind of file is made, how it is attached, and which answers place it.
    const struct {
        const char *name, *written, *attach, *place;
    } rows[] = {{"part.dwg", "SAVEAS\n\n", "-XREF A ", "\n0,0 1 1 0\n"},
                {"photo.png", ":picture ", "IMAGEATTACH ", "\n0,0\n10\n0\n"}};
    for (const auto& row : rows) {
        const auto shown = (m_folder / row.name).string();
        run("-s " + file("write", "CIRCLE 5,5 2\n" + (row.written + shown) + "\n"), "");
        // The house of the row before would still refer to the other file, so each row saves a new
        // one.
        std::filesystem::remove(house);
        run("-s " + file("attach", row.attach + shown + row.place + "SAVEAS\n\n" + house + "\n"), "");
        // Opening works while the file is there. Only then does the 2 after its removal show that
        // the missing file is the cause.
        EXPECT_EQ(run(opens, "").code, 0) << row.name;
        std::filesystem::remove(shown);
        const auto result = run(opens, "");
        EXPECT_EQ(result.code, 2) << result.output;
        EXPECT_TRUE(contains(result, row.name)) << result.output;
    }
}

TEST_F(Program, GivesTheEmptyFirstDrawingUpForAnOpenedOne)
{
    const auto house = (m_folder / "house.dwg").string();
    run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + house + "\n");
    const struct {
        const char* typedBefore;
        bool isSecondWindowThere;
    } rows[] = {{"", false}, {"LINE 0,0 5,5 \n", true}};
    for (const auto& row : rows) {
        // The brackets make a std::string of the middle part first, since two plain literals or
        // pointers can't be added. An untouched first drawing gives its window to the house, so
        // window 2 doesn't exist; with a line drawn in it, it stays and there are two.
        const auto result = run(
            "-s " + file("script", row.typedBefore + (":open \"" + house) + "\"\nDWGNAME\n:window 2\n"), "");
        EXPECT_TRUE(contains(result, "DWGNAME = \"house.dwg\"")) << result.output;
        EXPECT_EQ(!contains(result, "no such window"), row.isSecondWindowThere) << result.output;
    }
}

TEST_F(Program, OpensForReadingWhatSomebodyElseHas)
{
    const auto house = (m_folder / "house.dwg").string();
    const auto script = file("script", ":open " + house + "\nDWGNAME\n");
    // The first program keeps the house open while SHELL starts a second one, whose profile is a
    // folder of its own as another person's would be. What the second one says arrives in the same
    // output.
    const auto result = run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + house + "\nSHELL\n" + zorv + " -p " +
                                    (m_folder / "other").string() + " -s " + script + "\n");
    EXPECT_TRUE(contains(result, "It is open for reading only.")) << result.output;
    EXPECT_TRUE(contains(result, "DWGNAME = \"house.dwg\"")) << result.output;
}

TEST_F(Program, LoadsListProgramsWithDrawings)
{
    run("", "QUIT\n"); // makes the folder
    // Each program prints its own name when it is loaded, so that the loads can be counted.
    for (const char* name : {"zorv.lsp", "zorv.mnl"})
        std::ofstream(m_folder / "profile/data/zorv" / name) << "(princ \"\\nread: " << name << "\\n\")";
    const auto result = run("", ":new\nQUIT\n");
    const auto count = [&](const std::string& text) {
        int found = 0;
        // The search goes on one character behind each match until nothing more is found.
        for (auto at = result.output.find(text); at != std::string::npos;
             at = result.output.find(text, at + 1))
            ++found;
        return found;
    };
    EXPECT_EQ(count("read: zorv.lsp"), 1) << "the first drawing's: " << result.output;
    // There are two drawings, the first one and that of ":new". zorv.mnl is read for each of them
    // and zorv.lsp once, and the question about that is asked once too.
    EXPECT_EQ(count("read: zorv.mnl"), 2) << result.output;
    EXPECT_EQ(count("with each drawing?"), 1) << result.output;
}

// The lines of the script were written for the drawing, and nobody else is there.
TEST_F(Program, GivesNoAnswersToProgramsThatBeginWithADrawing)
{
    const std::filesystem::path own = m_folder / "profile/data/zorv";
    std::filesystem::create_directories(own);
    run("", "SAVEAS\n\nplan.dwg\n");
    // Four ways to wait: for a text while the file loads, for a point and for a keyword when the
    // drawing starts, and for the radius of a CIRCLE that was left open.
    for (const std::string start :
         {"(setq p (getstring \"Project: \"))", "(defun s::startup () (setq p (getpoint \"Point: \")))",
          "(defun s::startup () (initget 1 \"A B\") (setq p (getkword \"A or B: \")))",
          "(defun s::startup () (command \"_.CIRCLE\" '(9 9)))"}) {
        std::ofstream(own / "zorvdoc.lsp") << start;
        const auto asked = run("-s - plan.dwg", "POINT 1,1\n:open plan.dwg\nPOINT 2,2\nPOINT 3,3\n"
                                                "(exit (+ (if p 10 4) (sslength (ssget \"X\"))))\n");
        // All three POINT lines have to arrive as commands: 3 points and an unset p give 4 + 3 =
        // 7. Had a line been taken as an answer, p would be set or a point would be missing, and
        // the sum would differ.
        EXPECT_EQ(asked.code, 7) << start << asked.output;
        EXPECT_TRUE(contains(asked, "waits for an answer here, and nobody gives it")) << start;
    }
}

TEST_F(Program, RunsNoScriptOnAnotherDrawingThanWasMeant)
{
    const auto house = (m_folder / "house.dwg").string();
    run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + house + "\n");
    const auto backup = (m_folder / "house.bak").string();
    std::filesystem::copy_file(house, backup);
    // A backup has another ending but the same content, and is opened as a drawing like the
    // original.
    for (const std::string& drawing : {house, backup}) {
        const auto result = run(drawing, "SELECT ALL\n\n");
        EXPECT_TRUE(result.code == 0 && contains(result, "1 found")) << result.output;
    }
    // Half a file still begins like a drawing but can't be read to its end. The other file never
    // was one.
    std::filesystem::resize_file(house, std::filesystem::file_size(house) / 2);
    for (const std::string& drawing : {house, file("notes.txt", "no drawing")}) {
        const auto result = run(drawing, "DWGNAME\n");
        EXPECT_EQ(result.code, 2) << drawing;
        // A line of the script would show up in the output when it runs, so the missing word
        // proves that the script wasn't run on some empty drawing instead.
        EXPECT_FALSE(contains(result, "DWGNAME")) << result.output;
    }
}

// At night its share may not be mounted.
TEST_F(Program, TellsWhichFilesOfTheOfficeAreAway)
{
    const std::filesystem::path office = m_folder / "office";
    std::filesystem::create_directories(m_folder / "zorv");
    // The test's folder serves as the system's folder of settings, so the program finds this file
    // below "zorv" in it. It names an office folder and a template that don't exist yet.
    file("zorv/office.reg", "[HKEY_LOCAL_MACHINE\\Software\\Quenlark\\Zorvexa\\R25.0]\n\"OfficeFolders\"=\"" +
                                office.string() + "\"\n\"QnewTemplate\"=\"" + (office / "plan.dwt").string() +
                                "\"\n");
    setenv("XDG_CONFIG_DIRS", m_folder.c_str(), 1);
    const auto away = run("", "QUIT\n");
    EXPECT_TRUE(contains(away, "plan.dwt was not found")) << away.output;
    EXPECT_TRUE(contains(away, "of your office")) << away.output;
    EXPECT_EQ(away.code, 2);
    std::filesystem::create_directories(office);
    std::ofstream(office / "zorvdoc.lsp") << "(setq ours 5)";
    // With the office there, the template with the layer "Frame" can be saved into it, where the
    // settings expect it.
    run("", "-LAYER N Frame \nSAVEAS\nTemplate\n" + (office / "plan.dwt").string() + "\n\n\n");
    // The result is 5 only if both arrive: the layer from the template, and the value from the
    // office's zorvdoc.lsp.
    const auto present = run("", ":new\n(exit (if (tblsearch \"LAYER\" \"Frame\") ours 4))\n");
    EXPECT_EQ(present.code, 5) << present.output;
    // Later tests in this process would otherwise look for their settings in this folder.
    unsetenv("XDG_CONFIG_DIRS");
}

TEST_F(Program, StartsWithDamagedSettingsAndKeepsThem)
{
    run("", "QUIT\n");
    const auto folder = m_folder / "profile/config/zorv";
    // These belong to the SQLite database. A write-ahead log left beside the file could supply
    // good pages again and hide the damage.
    for (const char* left : {"settings.db-wal", "settings.db-shm"})
        std::filesystem::remove(folder / left);
    std::ofstream(folder / "settings.db") << std::string(5000, 'x');
    const auto result = run("", "QUIT\n");
    EXPECT_EQ(result.code, 0);
    EXPECT_TRUE(contains(result, "could not be read")) << result.output;
    int kept = 0;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        kept += entry.path().string().find("damaged") != std::string::npos;
    // The damaged file has to be set aside under a name with "damaged" in it, once and not
    // deleted.
    EXPECT_EQ(kept, 1);
}

TEST_F(Program, KeepsSettingsForTheNextStart)
{
    run("", "PICKBOX 9\nSAVETIME 30\nCURSORSIZE 40\nOSMODE 5\nATTDIA 0\nLOGFILEMODE 1\nQUIT\nY\n");
    // A name typed alone shows the present value in angle brackets, and the empty line behind it
    // keeps that value.
    const auto next = run("", "PICKBOX\n\nSAVETIME\n\nCURSORSIZE\n\nOSMODE\n\nATTDIA\n\nLOGFILENAME\n");
    for (const char* each : {"PICKBOX <9>", "SAVETIME <30>", "CURSORSIZE <40>", "OSMODE <5>", "ATTDIA <0>"})
        EXPECT_TRUE(contains(next, each)) << next.output;
    // LOGFILENAME, the blanks, the equals sign and the opening quote make 15 characters, so the
    // cut begins with the path itself. It ends at the closing quote.
    const auto log = next.output.substr(next.output.find("LOGFILENAME = \"") + 15);
    EXPECT_TRUE(std::filesystem::exists(log.substr(0, log.find('"')))) << "logging goes on: " << log;
}

TEST_F(Program, StartsWithoutFontsAndSaysThatMemoryIsMissing)
{
    const auto said = m_folder / "said";
    // run() can't be used because the limit has to stand before the program in the same shell. It
    // holds for that shell and what it starts, not for the tests. The settings for fonts name no
    // folder, so no font is found.
    const auto start = [&](const char* limit) {
        const auto call = std::string(limit) + "FONTCONFIG_FILE=" + file("fonts", "<fontconfig/>") + " " +
                          zorv + " -p " + (m_folder / "profile").string() + " -s " +
                          file("typed", "LINE\n0,0\n1,1\n\n") + " > " + said.string() + " 2>&1";
        const int code = WEXITSTATUS(std::system(call.c_str()));
        std::ifstream lines(said);
        return Result{code, {std::istreambuf_iterator<char>(lines), {}}};
    };
    EXPECT_EQ(start("").code, 0);
    const Result small = start("ulimit -v 130000; ");
    // Too little memory at the start gives 1, which differs from the 2 of a script that wasn't
    // done.
    EXPECT_EQ(small.code, 1) << small.output;
    EXPECT_TRUE(contains(small, "there isn't enough memory to start")) << small.output;
}

TEST_F(Program, EndsWhatNeedsMoreMemoryThanThereIs)
{
    const auto said = m_folder / "said";
    // 9000 times 9000 makes 81 million copies, which is below the 100 million that the script
    // allows through MaxArray. So it is the memory that runs out and not that limit. The second
    // entry makes 9 million places out of one object, which costs little until they are drawn.
    for (const std::string typed : {
             "-ARRAY\nALL\n\nR\n9000\n9000\n2\n2\n",
             "-BLOCK\nB\n0,0\nALL\n\nMINSERT\nB\n0,0\n1\n1\n0\n3000\n3000\n2\n2\n", // only drawing it does
         }) {
        // Errors aren't redirected below, so the message has to appear on standard output.
        const auto script = file("typed", "(setenv \"MaxArray\" \"100000000\")\nLINE\n0,0\n1,1\n\n" + typed);
        // Else each thread reserves room, and how many do depends on how busy the machine is.
        const auto call = "ulimit -v 600000; MALLOC_ARENA_MAX=1 " + zorv + " -p " +
                          (m_folder / "profile").string() + " -s " + script + " > " + said.string();
        // The program has to end by itself with 2, as after any refusal, and not be killed.
        EXPECT_EQ(WEXITSTATUS(std::system(call.c_str())), 2) << typed;
        std::ifstream lines(said);
        const std::string all{std::istreambuf_iterator<char>(lines), {}};
        EXPECT_NE(all.find("There isn't enough memory for that"), std::string::npos) << all;
    }
}

TEST_F(Program, SavesChangedDrawingsWhenItCrashes)
{
    const auto drawing = (m_folder / "plan").string();
    // The first line is saved and the second isn't, so the file and the open drawing differ at the
    // crash. The picture comes last: once it has content, everything before it is done.
    const auto typed = file("typed", "LINE\n1,1\n2,2\n\nSAVEAS\n\n" + drawing +
                                         "\nLINE\n3,3\n4,4\n\nNEW\n\n:picture done.png\n");
    const auto program = zorv + " -p " + (m_folder / "profile").string();
    // The inner shell writes down its own number and then becomes the program by "exec", so the
    // number is the program's. The left side sends the script but keeps the pipe open, or the
    // program would see the end of its input and leave properly. It waits for the picture, gives
    // the drawing rights for its owner alone, and sends the signal. The time limit ends a start
    // that hangs.
    const auto crash = "cd " + m_folder.string() + "; (cat " + typed +
                       "; until test -s done.png; do sleep 0.1; done; chmod 600 plan.dwg; kill -SEGV $(cat "
                       "pid)) | " +
                       "timeout 60 sh -c 'echo $$ > pid; exec " + program + " > said 2>&1'";
    // 254 is returned by the program itself. Had the signal simply killed it, the status would be
    // another.
    EXPECT_EQ(WEXITSTATUS(std::system(crash.c_str())), 254);

    std::ifstream lines(m_folder / "said");
    const Result said{0, {std::istreambuf_iterator<char>(lines), {}}};
    EXPECT_TRUE(contains(said, "Command: NEW") && contains(said, "plan_recover.dwg.")) << said.output;
    EXPECT_EQ(std::filesystem::status(drawing + "_recover.dwg").permissions(),
              std::filesystem::perms::owner_read)
        << "as private as the drawing";

    EXPECT_FALSE(std::filesystem::exists(m_folder / "Drawing2_recover.dwg")); // nothing was drawn there
    const auto next = run(drawing + ".dwg", "");
    EXPECT_TRUE(contains(next, "are kept in ")) << next.output;
    const auto kept = (m_folder / "kept.dwg").string();
    // The rescued file counts as changed from the beginning, so DBMOD isn't zero and the first
    // expression gives nil. Two objects are found, the unsaved line among them. QSAVE asks for a
    // name and offers the one of the original drawing.
    const auto saved = run(drawing + "_recover.dwg",
                           "(zerop (getvar \"DBMOD\"))\nERASE\nALL\n\nQSAVE\n" + kept + "\nQUIT\n");
    EXPECT_TRUE(contains(saved, "\nnil\n")) << "whoever closes it is asked first";
    EXPECT_TRUE(contains(saved, "2 found") && contains(saved, ("<" + drawing + ".dwg>").c_str()))
        << saved.output;
    EXPECT_TRUE(std::filesystem::exists(kept)) << "what was rescued gets a name";
}

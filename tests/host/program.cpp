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

struct Result {
    int code;
    std::string output;
};

class Program : public testing::Test
{
protected:
    Program() { std::filesystem::create_directories(m_folder / "home"); }
    ~Program() override
    {
        std::filesystem::permissions(m_folder, std::filesystem::perms::owner_all);
        std::filesystem::remove_all(m_folder);
    }

    Result run(const std::string& arguments, const std::string& typed)
    {
        const auto input = file("typed", typed);
        // What lies in the home of whoever runs the tests changes nothing.
        const std::string command = "cd " + m_folder.string() + "; HOME=$PWD/home " + ZORV + " -p " +
                                    (m_folder / "profile").string() + " " + arguments + " < " + input +
                                    " 2>&1";
        auto* pipe = popen(command.c_str(), "r");
        Result result{0, {}};
        std::array<char, 4096> buffer;
        while (const auto count = fread(buffer.data(), 1, buffer.size(), pipe))
            result.output.append(buffer.data(), count);
        result.code = WEXITSTATUS(pclose(pipe));
        return result;
    }

    std::string file(const char* name, const std::string& content)
    {
        const auto path = m_folder / name;
        std::ofstream(path) << content;
        return path.string();
    }

    std::filesystem::path m_folder =
        std::filesystem::temp_directory_path() / ("zorv-program-" + std::to_string(getpid()));
};

bool contains(const Result& result, const char* text)
{
    return result.output.find(text) != std::string::npos;
}

} // namespace

TEST_F(Program, AnswersAndEnds)
{
    const auto typed = run("", "FOO\nQUIT\n");
    EXPECT_EQ(typed.code, 2);
    EXPECT_TRUE(contains(typed, "Unknown command \"FOO\"")) << typed.output;
    // Texts of drawings must not steer the terminal.
    const auto steering = run("", "(princ \"\\033]0;title\\007\")\n");
    EXPECT_TRUE(contains(steering, "?]0;title?")) << steering.output;
}

// The blank ends an answer, and the end of its line begins the command again.
TEST_F(Program, GoesOnWithListsOfPlacesThatAreLongerThanWhatIsReadAhead)
{
    std::string typed = "CIRCLE 0,0 1 \n";
    for (int i = 0; i < 2100; ++i)
        typed += "5,0 2 \n";
    EXPECT_EQ(run("", typed + "(exit (if (= (sslength (ssget \"X\")) 2101) 5 4))\n").code, 5);
}

// "Haus 2" had opened Haus.dwg, and the script went on there.
TEST_F(Program, TouchesNoFileThatHasButTheBeginOfAName)
{
    const std::string house = m_folder / "Haus",
                      count = "\n(exit (+ 4 (if (ssget \"X\") (sslength (ssget \"X\")) 0)))\n";
    run("", "POINT 1,1\nSAVE\n" + house + "\nPOINT 2,2\nSAVE\n" + house + " 2\n");
    const auto isThere = [](const std::string& file) {
        return "\n(exit (if (findfile \"" + file + "\") 5 4))\n";
    };
    const struct {
        std::string typed;
        int code;
    } rows[] = {
        {"OPEN " + house + " 2" + count, 6},
        {"OPEN\n" + house + " POINT 3,3\nPOINT 4,4" + count, 7},
        {"OPEN\n" + house + " 3\nERASE ALL \nQSAVE\nOPEN " + house + count, 5},
        {"SCRIPT " + file("a.scr", "OPEN\n" + house + " 2\nPOINT 3,3\n") + count, 7},
        {"SCRIPT " + file("b.scr", "OPEN " + house + " 3\nERASE ALL\n\nQSAVE\nOPEN " + house + "\n") + count,
         5},
        {"-INSERT " + house + " 2 0,0 1 1 0\n(exit (if (tblsearch \"BLOCK\" \"Haus 2\") 5 4))\n", 5},
        {"OPEN " + house + " 2\nDXFOUT " + house + " 2 16" + isThere(house + " 2.dxf"), 5},
        {"DXFOUT\n" + house + " 3" + isThere(house + ".dxf"), 4},
        {"POINT 1,1\n-BLOCK\nHaus 3\n0,0\nALL\n" + count, 5},
        {"POINT 1,1\n-BLOCK\nHaus 3,3 ALL \n" + count, 4},
        {"-LAYER N Wand \nRENAME\nLA\nWand\nTor 3\n(exit (if (tblsearch \"LAYER\" \"Tor\") 4 5))\n", 5},
        {"DXFOUT\n" + house + " (2)" + isThere(house + ".dxf"), 4},
        {"DXFOUT " + house + " 16" + isThere(house + ".dxf"), 5},
        {"-VIEW S Plan\n-VIEW D Plan 2\n(exit (if (tblsearch \"VIEW\" \"Plan\") 5 4))\n", 5},
        {"-LAYER N Wand \n-LAYER F Wand 2 \n(exit (cdr (assoc 70 (tblsearch \"LAYER\" \"Wand\"))))\n", 0},
        {"POINT 1,1\n-LAYOUT N Plan\n-LAYOUT S Plan 2\nERASE ALL \n-LAYOUT S Model" + count, 5},
        {"-VIEW S Plan\n-VIEW\nD\nPlan EG\n(exit (if (tblsearch \"VIEW\" \"Plan\") 5 4))\n", 5},
        {"-LAYER N Wand \n-LAYER\nS\nWand 2\n\n(exit (if (= (getvar \"CLAYER\") \"0\") 5 4))\n", 5},
        {"-LAYER N Wand,Tor \n-LAYER\nF\nWand F Tor\n\n(exit (cdr (assoc 70 (tblsearch \"LAYER\" "
         "\"Tor\"))))\n",
         1},
        {"-LAYER N Wand \nRENAME\nLA\nWand 2\nTor\n(exit (if (tblsearch \"LAYER\" \"Wand\") 5 4))\n", 5},
        {"-LAYER N Wand \nRENAME\nLA\nWand Tor\n(exit (if (tblsearch \"LAYER\" \"Tor\") 5 4))\n", 5},
        {"POINT 1,1\n-BLOCK Tor 0,0 ALL \n-INSERT\nTor 2\n5,5\n1\n1\n0" + count, 4},
        {"UCS 3,3 \nUCS S Plan\nUCS W\nUCS R Plan 2\n(exit (fix (+ 4 (car (getvar \"UCSORG\")))))\n", 4},
        {"ZOOM W 0,0 5,5\n-VIEW S Plan\nZOOM W 0,0 9,9\n-VIEW\nR\nPlan EG\n(exit (fix (getvar "
         "\"VIEWSIZE\")))\n",
         9},
        {"-STYLE T DejaVu Sans 0 1 0 N N\n(exit (if (= (getvar \"TEXTSTYLE\") \"T\") 5 4))\n", 5},
        {"-LAYER OFF 0 Y \n(exit (if (minusp (cdr (assoc 62 (tblsearch \"LAYER\" \"0\")))) 5 4))\n", 5},
        // Where no other answer follows, a line of its own is the whole name.
        {"BOX 0,0 1,1 1\nSTLOUT\nALL\n\nB\n" + house + " (2)" + isThere(house + " (2).stl"), 5},
        {"BOX 0,0 1,1 1\nMASSPROP\nALL\n\nY\n" + house + " plan" + isThere(house + " plan.mpr"), 5},
        {"-PLOT\n\n\n\n\n" + house + " N\n\n\nPOINT 1,1" + isThere(house + " N.pdf"), 5},
        {"-PLOT\n\n\n\n\n" + house + " N Y\n\n\nPOINT 1,1" + isThere(house + " N Y.pdf"), 4},
        {"DXFOUT\n" + house + " B\n\n" + isThere(house + " B.dxf"), 5},
        {"DXFOUT\n" + house + "12 V R12\n\n" + isThere(house + "12.dxf"), 5},
        {"DXFOUT\n" + house + "16  POINT 1,1\n\n" + isThere(house + "16.dxf"), 5},
        {"-LAYER\nA\nS\nWinter\n\nEX\nWinter\n" + house + " N\n\n\n" + isThere(house + " N.las"), 5},
        {"-LAYER\nA\nS\nWinter\n\nEX\nWinter\n" + house + " D Winter\n\n\n" + isThere(house + ".las"), 5},
        {"ZOOM W 0,0 8,8\n-VIEW S Haus\nZOOM 4x\nEXPERT 4\n-VIEW\nS\nHaus plan\n"
         "(exit (if (< (cdr (assoc 40 (tblsearch \"VIEW\" \"Haus\"))) 4) 4 5))\n",
         5},
    };
    for (const auto& row : rows)
        EXPECT_EQ(run("", row.typed).code, row.code) << row.typed;
    const Result oneAnswer = run("", "-PLOT\n\n\n\n\n" + house + " N\nY\n");
    EXPECT_TRUE(contains(oneAnswer, "\"N\" answers the next question")) << oneAnswer.output;
}

// Half of the commands had made files called "Pläne\\Haus.pdf" beside the folder.
TEST_F(Program, FindsFoldersAsOtherSystemsNameThem)
{
    const auto folder = m_folder / "Pläne";
    std::filesystem::create_directories(folder);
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
    EXPECT_GT(file_size(std::filesystem::path(known)), 3u);
    EXPECT_TRUE(contains(result, "C:/Haus.stl can't be written")) << result.output;
}

// Some systems write "u" and the dots above it as two characters.
TEST_F(Program, TakesLettersWithMarksForTheSameHoweverTheyAreWritten)
{
    const std::string apart = "Ku\xCC\x88"
                              "che",
                      one = "K\xC3\xBC"
                            "che",
                      folder = m_folder.string() + "/";
    run("", "POINT 1,1\n-LAYER M " + apart + " \nPOINT 2,2\nDXFOUT " + folder + "plan\n\nSAVE\n" + folder +
                "plan.dwg\n");
    for (const char* ending : {".dwg", ".dxf"})
        std::filesystem::rename(folder + "plan" + ending, folder + apart + ending);
    const std::string count = "(exit (sslength (ssget \"X\" '((8 . \"" + one + "\")))))\n";
    EXPECT_EQ(run("", ":open " + folder + one + ".dwg\n" + count).code, 1);
    EXPECT_EQ(run("", "OPEN " + folder + one + ".dxf\n-LAYER S " + apart + " \nPOINT 3,3\n" + count).code, 2);
    EXPECT_EQ(run("", "-XREF A " + folder + one + " 0,0 1 1 0\n(exit (if (tblsearch \"BLOCK\" \"" + one +
                          "\") 5 4))\n")
                  .code,
              5);
    run("", "POINT 1,1\nDXFOUT " + folder + one + "\n\n");
    EXPECT_FALSE(exists(std::filesystem::path(folder + one + ".dxf"))) << "it looks the same";
}

// "-VIEW D Plan 2" had deleted the view Plan.
TEST_F(Program, TakesTheLongestNameThatIsThereFromAScript)
{
    const auto result = run("", R"(-LAYER N Wand N "Wand 2" N "Tür 1" 
-VIEW S Plan
-VIEW S "Plan 2"
-LAYOUT N Plan
-LAYOUT N "Plan 2"
UCS S Dach
UCS S "Dach 2"
POINT 1,1
-BLOCK Tisch 0,0 ALL 
POINT 1,1
-BLOCK "Tisch 2" 0,0 ALL 
-LAYER F Wand 2,Tür 1 M Innen C 1  S Wand 
-VIEW D Plan 2
-LAYOUT S Plan 2 ZOOM E
UCS D Dach 2
RENAME B Tisch 2 Stuhl
(defun names (table / each all) (setq each (tblnext table t))
(while each (setq all (cons (cdr (assoc 2 each)) all) each (tblnext table))) all)
(defun state (layer) (cdr (assoc 70 (tblsearch "LAYER" layer))))
(princ (list (getvar "CLAYER") (getvar "CTAB") (names "VIEW") (names "UCS") (names "BLOCK")))
(princ (list (state "Wand") (state "Wand 2") (state "Tür 1")))
)");
    EXPECT_TRUE(contains(result, "(Wand Plan 2 (Plan) (Dach) (Stuhl Tisch))")) << result.output;
    EXPECT_TRUE(contains(result, "(0 1 1)")) << result.output;
}

TEST_F(Program, TellsByItsExitCodeWhetherAScriptWasDone)
{
    const struct {
        std::string script;
        int code;
    } rows[] = {
        {"; LINE isn't finished\nLINE\n0,0\n1,1\n\n", 0},
        {"\xEF\xBB\xBFLINE 0,0 1,1 \n", 0},
        {"LINE 0,0 5,5\n", 2},
        {"CIRCLE 0,0\n:new\n", 2}, // the same, in a drawing that it leaves
        {"CIRCLE\n0,0\nwide\n5\n", 2},
        {"(car 5)\n", 2},
        {"(list 5\n", 2},
        {"(load \"nothere\")\n", 2},
        {"OPEN\n/nowhere/house.dwg\n", 2},
        {"DXFOUT\n/nowhere/house.dxf\n\n", 2},
        {"SHELL\nfalse\n", 2},
        {"(alert \"All is well\")\n", 0},
        {"(defun c:a () (getpoint))\nA\n:key Escape\n", 0},
        {"FOO\n(exit 0)\nFOO\n", 0},
        {"PLINE 2,6 4,6 6,6 \nERASE SU 3,6 \n", 2}, // it doesn't give up the edge
        {"POINT 9,9\nPLINE 2,6 4,6 6,6 \nERASE 9,9 SU 3,6 \n", 0},
        {"POINT 1,1\n-BLOCK B 0,0 L \n-INSERT /nowhere/B.dwg 0,0 1 1 0\n", 2}, // the old one takes its place
        {"(exit 7)\n:dance\n", 7},
        // whoever forgets the last answer has his next commands all the same
        {"BOX 0,0 2,2 3\nMASSPROP L \nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"-LAYER N Walls,Doors M \"Outer walls\" S Walls \n-PURGE LA * N\n"
         "(if (tblsearch \"LAYER\" \"Doors\") (exit 3))\n",
         0},
        // … also where any text is an answer, and whoever names what isn't there
        {"-LAYOUT D Nowhere\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"-VIEW R Nowhere\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"VSCURRENT O Nowhere\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"-INSERT nothere\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        // a name that can't be leaves the command, and what belongs to it begins no others
        {"-LAYER M \"W/D 50\" C 1 \nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\") (8 . \"0\"))) (exit "
         "5))\n",
         5},
        {"POINT 1,1\n-VIEW\nS\n1:50\nU\n\nLINE 0,0 5,5 \n(exit (sslength (ssget \"X\")))\n", 2},
        {"-LAYOUT S Layout1\nPLAN W\n(exit 5)\n", 5},
        {"RECHTECK W\n(exit 5)\n", 5},
        {"LUPREC 99\n(setq a 5)\n(exit (getvar \"LUPREC\"))\n", 4},
        // … nor does the next answer stand for a refused point or number
        {"LINE 0,x 0,0 5,5 \nPOLYGON 2 6 0,0 I 5\nPOINT 1,1\n(exit (+ 4 (sslength (ssget \"X\"))))\n", 5},
        {"HELIX 0,0 10 10 T 0 4 50\nPOINT 1,1\n(exit (+ 4 (sslength (ssget \"X\"))))\n", 5},
        {"SAVEAS  nowhere/house.dwg\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"SAVE nowhere/house.dwg\n", 2},
        // … nor the next command the name or text of a question that comes only at times
        {"POINT 1,1\nQSAVE\nERASE ALL \n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"POINT 1,1\n(progn (command \"_QSAVE\") (command \"_POINT\" \"2,2\") (command \"_ERASE\" (entlast) "
         "\"\"))\n(exit (if (ssget \"X\") 5 4))\n",
         5},
        {"-ATTDEF  T q\nv\n0,0 1 0\n-BLOCK B 0,0 ALL \n-INSERT B 5,5 1 1 0\n_POINT 1,1\n"
         "(exit (if (ssget \"X\" '((0 . \"POINT\"))) 5 4))\n",
         5},
        // what comes next is no other name for a file that can't be
        {"-PLOT\n\n\n\n\n/nowhere/house.pdf\nN\nY\n(exit (if (findfile \"N.pdf\") 3 4))\n", 4},
        {"-PLOT\n\nNowhere\n\n\nhouse.pdf\n\n\n\n\n\n\n\n\n\n"
         "(exit (if (findfile (strcat (getenv \"HOME\") \"/Drawing1-Model.pdf\")) 3 0))\n",
         0},
        {"PUBLISH\nLayout1\nFiles\n/nowhere\n\n(exit (if (list-files (getenv \"HOME\") \"*-Layout1.pdf\") 3 "
         "4))\n",
         4},
        {"SAVEAS\n\n(strcat 5)\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"POINT 1,1\nPOINT 5000,5000\nERASE L \n", 2},
        // … nor is an older object the last one behind what was refused, or behind one that is hidden
        {"POINT 1,1\n-INSERT nothere 1,1 1 1 0\nERASE L \nPOINT 2,2\nERASE L \n(exit (+ 4 (sslength (ssget "
         "\"X\"))))\n",
         5},
        {"LINE 3,0 4,0 \nCIRCLE 5,5 0\nLINE 4,0 4,1 \nJOIN ALL \nERASE L \n(exit (if (ssget \"X\") 4 "
         "5))\n",
         5},
        {"POINT 1,1\nPRESSPULL 50,50 5 \nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"CIRCLE 1,1 1\n-BOUNDARY 50,50 \n(setq e (entlast))\nEXTRUDE !e  4\n(exit (if (ssget \"X\" '((0 . "
         "\"3DSOLID\"))) 4 5))\n",
         5},
        {"POINT 1,1\nTEXT 5,5 1 0\n\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"POINT 1,1\nROTATE W 50,50 60,60  0,0 C 30\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"POINT 1,1\nROTATE\nL\n\n0,0\nC\n3x\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"POINT 1,1\n(command \"SCALE\" \"W\" \"50,50\" \"60,60\" \"\" \"0,0\" \"C\" 3)\nERASE L \n(exit (if "
         "(ssget \"X\") 5 4))\n",
         5},
        {"POINT 1,1\nROTATE C 50,50 60,60  0,0 30\nERASE L \n(exit (if (ssget \"X\") 4 5))\n", 5}, // a window
        {"LINE 0,0 5,0 \n\nERASE L \n(exit (if (ssget \"X\") 4 5))\n", 5},
        // … but a line that only sets something for the next one isn't refused, and leaves "last" as it was
        {"PLINE 0,0 50,0 50,50 \nFILLET R 12\nFILLET P L\nMLINE S 5 \nMLINE S 6\nERASE L \n-LAYER M x\n", 0},
        {"POINT 1,1\nCIRCLE 5,5 x\nFILLET R 12\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"PLINE 0,0 5,0 \nPEDIT L W 1\nERASE L \n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"POINT 1,1\n-LAYER N x OFF x S x\nN\nPOINT 2,2\nMOVE L  0,0 1,1\n", 2},
        {"POINT 1,1\nSCALE\nW\n50,50\n60,60\n\n0,0\nC\n3\n5\nPOINT 2,2\n(exit (+ 4 (sslength (ssget "
         "\"X\"))))\n",
         6},
        {"POINT 1,1\nSCALE W 50,50 60,60 \n0,0\nC\n3\n5\nL 0,0 5,5 \n(exit (+ 4 (sslength (ssget \"X\"))))\n",
         6},
        {"POINT 1,1\nSCALE\nW\n50,50\n60,60\n\n0,0\n3\nL\n0,0\n5,5\n\nERASE L \n(exit (if (ssget \"X\") 5 "
         "4))\n",
         5},
        {"POINT 1,1\nSTUHL 5,5\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5}, // a program that isn't loaded
        {"POINT 1,1\nSCRIPTCALL nothere.scr\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"(defun c:stuhl () (car 5))\nPOINT 1,1\nSTUHL\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"(defun c:peg () (command \"_CIRCLE\" '(0 0) (getint \"Pegs: \")))\nPOINT 1,1\nPEG many\nERASE L "
         "\nU\nU\n(exit "
         "(if (ssget \"X\") 5 4))\n",
         5},
        {"CIRCLE 1,1 1 7\nERASE L \n(exit (if (ssget \"X\") 4 5))\n", 5}, // an answer too many
        // … nor is one that a line with an open question takes for its answer, and refuses
        {"CIRCLE 5,5 3\nCHPROP L S\nLINE 0,0 2,1 \n(exit (if (ssget \"X\" '((0 . \"LINE\"))) 5 4))\n", 5},
        {"POINT 1,1\nSPLINE 3,0 6,4 2,7 C\n(setq c (entlast))\nERASE !c \nPLINE 3,0 6,4\n(setq s (ssget "
         "\"L\"))\nERASE !s \nCIRCLE 5,5 x\n(setq s (ssget \"L\"))\nERASE !s \n(exit (+ 4 (sslength (ssget "
         "\"X\"))))\n",
         6},
        // … but behind an Enter too many, or a line that has only set something, it is that before it
        {"POINT 1,1\nCIRCLE 5,5 1\n\n(setq c (entlast))\nERASE !c \nPLINE 3,0 6,4 9,0 \nFILLET R 1\n(setq c "
         "(entlast))\nERASE !c \n(exit (+ 4 (sslength (ssget \"X\"))))\n",
         5},
        // … where a short name begins its command, too, and L is missing behind one that isn't loaded
        {"CIRCLE 5,5 1\n\nL 0,0 5,5 \nE L \nCIRCLE 5,5 2\n\nSTUHL 0,0 5,5\nERASE L \nPLINE 0,0 5,0 5,5 "
         "\n\nC\n"
         "ERASE L \n(exit (+ 4 (sslength (ssget \"X\"))))\n",
         6},
        // … and neither is a name of a file, as "Plan" is
        {"SAVE a.dwg\n\nCIRCLE 0,0 5\nDXFOUT a.dxf 16\n\nL 0,0 5,5 \nSAVEAS  b.dwg\n\n\nPOINT 1,1\n(exit (+ "
         "4 "
         "(sslength (ssget \"X\"))))\n",
         7},
        {"POINT 1,1\nDXFOUT\nPlan\n16\n\nSection B\n16\n\nCopy 2.dxf\n16\n\n\"Erase all\"\n16\n(exit (if "
         "(and (findfile "
         "\"Plan.dxf\") (findfile \"Section B.dxf\") (findfile \"Copy 2.dxf\") (findfile \"Erase all.dxf\")) "
         "5 4))\n",
         5},
        // … nor is what an expression gives that only sets something; it runs once
        {"(setq i 0)\nSAVE a.dwg\n\n(setq i (+ i 1) n \"walls\")\nPOINT 1,1\nDXFOUT a.dxf 16\n\n(setq i (+ i "
         "1))\nPOINT 2,2\n-WBLOCK a2.dwg\n*\n\n(defun two ()\n2)\nPOINT 3,3\nDXFOUT a.dxf 16\n\n(strcat "
         "\"floor\" \"1\")\n16\n(exit (if (and (findfile \"floor1.dxf\") (not (findfile \"walls.dwg\"))) (+ "
         "i "
         "(two) (sslength (ssget \"X\"))) 1))\n",
         7},
        {"BOX 0,0 5,5 5\nSLICE L  ZX 0,50 0,50\nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"BOX 0,0 5,5 5\nPOINT 1,1\nUNION ALL \nERASE L \n(exit (+ 4 (sslength (ssget \"X\"))))\n", 6},
        {"POINT 1,1\nXLINE 0,0 \nERASE L \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"POINT 1,1\nBOX 0,0 5,5 5\nBOX 10,0 15,5 5\nINTERSECT ALL \nERASE L \n(exit (if (ssget \"X\") 5 "
         "4))\n",
         5},
        {"POINT 1,1\n(entmake '((0 . \"INSERT\") (2 . \"nothere\") (10 1 1 0)))\nERASE L \n(exit (if (ssget "
         "\"X\") 5 4))\n",
         5},
        {"POINT 1,1\n(entmake '((0 . \"LAYER\") (2 . \"0\")))\nERASE L \n(exit (if (ssget \"X\") 4 5))\n", 5},
        // … nor does U take back what was before an unknown command, UCS P what was before a refused UCS
        {"LINE 0,0 5,5 \nHUTZ 5,5\nU\n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"UCS 10,10 \nUCS R Roof\nUCS P\n(exit (fix (car (getvar \"UCSORG\"))))\n", 10},
        {"ZOOM W 0,0 10,10\n-VIEW R Nowhere\nZOOM W 3,x 4,4\nPLAN N Nowhere\nZOOM P\nZOOM P\nZOOM P\n(exit "
         "(fix (getvar \"VIEWSIZE\")))\n",
         10},
        // … nor "@" mean an older place than one that was left out
        {"LINE 0,0 5,0 \n-INSERT nothere 20,20 1 1 0\nCIRCLE @ 1\n(exit (+ 4 (sslength (ssget \"X\"))))\n",
         5},
        {"LINE 0,0 5,0 \n-INSERT nothere 20,20 1 1 0\nLINE  @0,5 \nCIRCLE @ 1\n(exit (+ 4 (sslength (ssget "
         "\"X\"))))\n",
         7},
        {"LINE 0,0 5,0 \nARC 3,x 4,4 5,5\nPOINT 1,1\nLINE  8,8 9,9 \nPLINE  8,8 9,9 \n(exit (+ 4 (sslength "
         "(ssget \"X\"))))\n",
         6},
        {"LINE 0,0 5,0 \n-INSERT nothere\nLINE  8,8 \n(exit (+ 4 (sslength (ssget \"X\"))))\n", 6},
        // … or where a script or program that isn't there would have ended
        {"LINE 0,0 5,0 \nSCRIPT nothere.scr\nCIRCLE @ 1\nLINE 0,0 5,0 \n(load \"nothere\")\nCIRCLE @ 1\n"
         "LINE 0,0 5,0 \nHUTZ\nLINE  @0,5 \n(exit (sslength (ssget \"X\")))\n",
         3},
        // … nor by an Enter too many
        {"LINE 0,0 5,5 \nCUTCLIP ALL \n\n\nPASTECLIP 1,1\n(exit (if (ssget \"X\") 5 4))\n", 5},
        // what SELECT has taken is there for P alone
        {"POINT 1,1\nPOINT 3,3\nSELECT 1,1 \nSELECT 3,3 \nERASE P \n(exit (+ 4 (sslength (ssget \"X\"))))\n",
         5},
        // … nor what was selected before a search that found nothing
        {"POINT 1,1\nMOVE 1,1  0,0 1,1\nSELECT W 50,50 60,60 \nERASE P \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"POINT 1,1\nSELECT 1,1 \nDXFIN nothere\nERASE P \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"CIRCLE 5,5 2\n(setq s (ssget \"X\"))\n(command \"JOIN\" (ssname s 0) s \"\")\n"
         "(command \"ERASE\" \"P\" \"\")\n(exit (if (ssget \"X\") 5 4))\n",
         5},
        {"POINT 1,1\nMOVE 1,1  0,0 1,1\nDIVIDE 50,50 5\nERASE P \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"POINT 1,1\nSELECT 1,1 \n(ssget \"_X\" '((0 . \"TEXT\")))\nERASE P \n(exit (if (ssget \"X\") 4 "
         "5))\n",
         5}, // who only looks goes on with what he had
        {"POINT 1,1\nMOVE 1,1  0,0 1,1\nSELECT G nosuch \nERASE P \n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"LINE 1,1 9,1 \nERASE W 50,50 60,60 \nDIVIDE 5,1 4\nERASE P \n(exit (+ 4 (sslength (ssget "
         "\"X\"))))\n",
         5},
        {"POINT 1,1\n-BLOCK B 0,0 L \n-INSERT B 0,0 1 1 0\n-BLOCK B\nY\n0,0 W 50,50 60,60 \n-INSERT B 5,5 1 "
         "1 0\n(exit (+ 4 (sslength (ssget \"X\"))))\n",
         5},
        // Answers behind a group that isn't there, or where there is nothing at all, begin no commands …
        {"POINT 1,1\nROTATE G nosuch  C 0,0 90\n(exit (+ 4 (sslength (ssget \"X\"))))\n", 5},
        {"ROTATE\nALL\n\nC\n0,0\n90\n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"CHPROP L  LW 0.5 \n(exit (if (= (getvar \"CELWEIGHT\") -1) 5 4))\n", 5},
        {"(command \"_SCALE\" \"_All\" \"\" \"_C\" \"0,0\" 90)\n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"EXTRUDE ALL  C 0,0 5\nPEDIT\nM\nALL\n\nC\n0,0\n5\n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"POINT 1,1\nROTATE ALL R ALL  C 0,0 90\nMOVE\nALL\nR\nL\n\nC\n0,0\n5\n(exit (+ 4 (sslength "
         "(ssget \"X\"))))\n",
         5}, // taken out again
        {"MOVE ALL \nC\n0,0\n5\nSCALE ALL  0,0 2\nL\n0,0\n5,5\n\n(exit (+ 4 (sslength (ssget \"X\"))))\n", 5},
        {"STUHL\nALL\n\nC\n0,0\n5\n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"POINT 1,1\nSTUHL\nRestore\nE\nALL\n\nL\n0,0\n5,5\n\n(exit (+ 4 (sslength (ssget \"X\"))))\n", 6},
        {"POINT 1,1\nSTUHL\nM\nALL\n\n0,0\n1,1\nE\nALL\n\n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"STUHL\nZ\nE\nPL\n0,0\n5,5\n\n(exit (if (ssget \"X\") 4 5))\n", 4},
        // … but what follows a command that asks nothing more is no answer
        {"POINT 1,1\nSTUHL 0,0 x\nE\nALL\n\n(exit (if (ssget \"X\") 4 5))\n", 5},
        {"STUHL x\nL\n0,0\n5,5\n\n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"EXPLODE\nALL\n\nL\n0,0\n5,5\n\n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"REGION\nALL\n\nL\n0,0\n5,5\n\n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"STUHL\n_L\n0,0\n5,5\n\n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"STUHL\nTISCHE\nL\n0,0\n5,5\n\n(exit (if (ssget \"X\") 5 4))\n", 5},
        {"(try-call (quote (lambda () (command \"_MOVE\" \"_ALL\" \"\"))) nil)\nL\n0,0\n5,5\n\n"
         "(exit (if (ssget \"X\") 5 4))\n",
         5},
        {"(progn (command \"_SELECT\" \"_ALL\" \"\") (command \"_POINT\" \"1,1\"))\n(exit (if (ssget \"X\") "
         "5 4))\n",
         5},
        {"CIRCLE 1,1 1\nEXPORT \"K\xC3\xBC"
         "che.png\"\n",
         0},
        {"ZOOM W 0,0 1,1\nPOINT 50,50\n(command \"_ERASE\" \"_L\" \"\")\n", 2},
        {"SAVEAS\nhouse.dwg\n\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"PUBLISH\n\nhouse.pdf\n\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"PUBLISH Nowhere\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5},
        {"POINT 1,1\nUNDO\nLINE 0,0 5,5 \nZOOM\nLINE 0,0 6,5 \nCOLOR\nLINE 0,0 7,5 \nPAN\nLINE 0,0 8,5 \n"
         "(exit (sslength (ssget \"X\")))\n",
         5},
        // Behind a question of a program an expression was typed for ever.
        {"POINT 1,1\n(setq p (getpoint))\n1,1\nCOLOR 3\n(command \"ERASE\" \"L\" \"\")\n(exit (if (ssget "
         "\"X\") 4 5))\n",
         5},
        // Options that are named as other commands are.
        {"PLINE 0,0 5,0 5,5 0,5 C\nFILLET\nRADIUS\n1\nMULTIPLE\n3,0\n5,2\n\n(exit (if (setq e (entget "
         "(entlast))) "
         "(cdr (assoc 90 e))))\n",
         5},
        {"PLINE 50,0 60,0\nARC 70,0 75,5 80,0\nCLOSE\n(exit (sslength (ssget \"X\")))\n", 1},
        {"POINT 1,1\nCOPYCLIP L \nCIRCLE 8,8\nPASTEORIG\n(exit (sslength (ssget \"X\")))\n", 2}, // once
        {"LINE 0,0 1,1 \nSAVE /proc/house.dwg\n", 2},
        {"-LAYOUT D Model\n", 2},
        {"LINE 0,0 1,1 \nMOVE P \n", 2},
        {"COMPILE\n" + file("own.shp", "*1,3,BOX\n014,0\n") + "\n", 2},
        // Columns of a spreadsheet: a circle of 15 had come from "1", "5".
        {"LINE\t0,0\t10,5\t\t20,20\n\nTEXT 0,0 5 0 Raum\t101\n"
         "(exit (if (= (cdr (assoc 1 (entget (entlast)))) \"Raum 101\") (sslength (ssget \"X\")) 9))\n",
         3},
        {"(defun told (text)\n\t; 5\" wide\n\t(strcat text\n\t\t\"\tm\"))\nTEXT 0,0 5 0\n(a \"\tb\")\n"
         "(exit (if (= (told \"12\") \"12\\tm\") (if (= (cdr (assoc 1 (entget (entlast)))) "
         "\"(a \\\" b\\\")\") 3 8) 9))\n",
         3},
        {"-PURGE B Nowhere N\n", 2},
        {"-PURGE B TMP* N\n", 0}, // a clean drawing stays clean
        {"LINE 0,0 1,1 \nBREP L \n", 2},
        {"DVIEW  CL OFF\nLINE 0,0 5,5 \n(exit (if (ssget \"X\") 5 6))\n", 5},
        {"PAN 0,0\nLINE 0,0 5,5 \n(exit (if (ssget \"X\") 5 6))\n", 5},
        {"POINT 1,1\nUNDO B\nLINE 0,0 5,5 \n(if (ssget \"X\" '((0 . \"LINE\"))) (exit 5))\n", 5}};
    for (const auto& row : rows) {
        const auto result = run("-s " + file("script", row.script), "");
        EXPECT_EQ(result.code, row.code) << row.script << result.output;
    }
}

TEST_F(Program, ReadsOldTextsAsTheLanguageOfTheUserWroteThem)
{
    const std::string wall = "\xD1\xF2\xE5\xED\xE0", door = "\xC4\xE2\xE5\xF0\xFC";
    file("old.dxf",
         "0\nSECTION\n2\nENTITIES\n0\nTEXT\n10\n0\n20\n0\n40\n1\n1\n" + wall + "\n0\nENDSEC\n0\nEOF\n");
    const auto script = file("old.scr", "DXFIN old.dxf\nTEXT 0,5 1 0 " + door + "\nLIST ALL \n");
    const char* const before = std::getenv("LC_ALL");
    const std::string language = before ? before : "";
    setenv("LC_ALL", "ru_RU.UTF-8", 1);
    const Result result = run("-s " + script, "");
    before ? setenv("LC_ALL", language.c_str(), 1) : unsetenv("LC_ALL");
    for (const char* const text :
         {"Стена", "Дверь", "The file doesn't say how its letters are encoded. They are read as ANSI_1251",
          "old.scr doesn't say how"})
        EXPECT_TRUE(contains(result, text)) << text << result.output;
}

TEST_F(Program, GoesOnWhenNobodyReadsWhatItSays)
{
    const auto script =
        file("script", "(repeat 5000 (princ \"more than a pipe holds\\n\"))\nPOINT 1,1\nSAVEAS\n\n" +
                           (m_folder / "house").string() + "\n");
    const std::string program =
        std::string(ZORV) + " -p " + (m_folder / "profile").string() + " -s " + script;
    EXPECT_EQ(std::system((program + " | head -1 > " + (m_folder / "said").string()).c_str()), 0);
    EXPECT_TRUE(std::filesystem::exists(m_folder / "house.dwg"));
}

TEST_F(Program, ReplacesWhatAScriptWroteTheNightBefore)
{
    const auto plan = (m_folder / "plan.dxf").string();
    for (const char* radius : {"5", "7"})
        EXPECT_EQ(run("", std::string("CIRCLE 0,0 ") + radius + "\nDXFOUT\n" + plan + "\n\n").code, 0);
    const auto again = run("", "DXFIN\n" + plan + "\n(cdr (assoc 40 (entget (entlast))))\n");
    EXPECT_TRUE(contains(again, "\n7.0\n")) << again.output;
}

// With and without the empty line by which a person ends.
TEST_F(Program, WritesOneLineOfTextForAScript)
{
    const Result result = run("", "TEXT 1,1 1 0 one line\n-ATTDEF  TAG What now?\nValue\n0,9 1 0\n"
                                  "TEXT J MC 1,5 1 0 two\n\nTEXT 1,7 1 0 three\nCIRCLE 0,0 5\n"
                                  "(setq a 1) ; erase all\n(assoc 72 (entget (ssname (ssget \"X\") 1)))\n"
                                  "(list (sslength (ssget \"X\")) 'objects)\n");
    EXPECT_TRUE(contains(result, "(5 OBJECTS)")) << result.output;
    EXPECT_TRUE(contains(result, "(72 . 0)")) << result.output; // written from the left again
    EXPECT_EQ(result.code, 0);
}

TEST_F(Program, GoesOnWithAScriptInTheNextDrawing)
{
    const auto house = (m_folder / "house.dwg").string();
    const auto result = run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + house + "\nCLOSE\nERASE ALL\nOPEN\n" + house +
                                    "\nSELECT ALL\n\n");
    EXPECT_TRUE(contains(result, "no drawing is open for ERASE ALL")) << result.output;
    EXPECT_TRUE(contains(result, "1 found")) << result.output;
    EXPECT_EQ(result.code, 2);
}

TEST_F(Program, OpensADrawingWithoutWhatWasMeantForAnotherFile)
{
    const auto house = (m_folder / "house.dwg").string();
    run("", "POINT 1,1\nSAVEAS\n\n" + house + "\n");
    const std::string job = "OPEN " + house + "\nPOINT 2,2\nSAVEAS\n\n/nowhere/job.dwg\n",
                      count = "\n(exit (+ 4 (sslength (ssget \"X\"))))\n";
    for (const std::string& again : {"OPEN " + house, ":open " + house}) {
        const auto next = run("", job + again + "\nPOINT 3,3\nQSAVE" + count);
        EXPECT_EQ(next.code, 6) << next.output;
        EXPECT_EQ(run(house, count).code, 6) << "it is the one that is saved";
        EXPECT_EQ(run("", "ERASE ALL \nOPEN " + house + "\nERASE 3,3 \nQSAVE" + count).code, 5);
    }
    EXPECT_EQ(run("", job + "OPEN " + house + "\n:window 1" + count).code, 6) << "that work stays open";
    EXPECT_EQ(run("", "OPEN " + house + "\nPOINT 2,2\n:new\nOPEN " + house + count).code, 6);
}

TEST_F(Program, TellsWhereTheNameOfAFileMayBeTheNextCommand)
{
    for (const auto& [name, isDoubtful] :
         {std::pair("ERASE ALL ", true), {"QUIT", true}, {"Plan 2", false}}) {
        const auto result =
            run("-s " + file("script", "POINT 1,1\nSAVEAS 2000\n" + std::string(name) + "\n"), "");
        EXPECT_EQ(contains(result, "is taken as the file's name"), isDoubtful) << result.output;
    }
}

TEST_F(Program, TellsWhichCommandAnAnswerMayBeginBehindAnUnknownOne)
{
    const auto result = run("", "STUHL\nC\n0,0\n5\nSTUHL\nZ\nE\n");
    EXPECT_TRUE(contains(result, "\"C\" on the next line begins CIRCLE")) << result.output;
    EXPECT_FALSE(contains(result, "begins ZOOM")) << result.output;
}

TEST_F(Program, LeavesNoCopiedObjectsBehind)
{
    const auto copied = run("", "LINE 0,0 5,5 \nCOPYCLIP ALL\n\nPASTECLIP 1,1\n");
    EXPECT_FALSE(contains(copied, "nothing to paste")) << copied.output;
    for (const auto& file : std::filesystem::directory_iterator(m_folder / "profile/state/zorv/tmp"))
        EXPECT_NE(file.path().extension(), ".dwg") << file.path();
}

TEST_F(Program, PastesNothingThatAScriptHasNotCopied)
{
    const auto result = run("", "LINE 0,0 5,5 \nCOPYCLIP ALL\n\nPASTECLIP 1,1\nCOPYCLIP C 50,50 60,60 \n"
                                "PASTECLIP 3,3\nSELECT ALL\n\nCOPYCLIP 2,2 \nPASTECLIP 3,3\nSELECT ALL\n\n");
    EXPECT_TRUE(contains(result, "Nothing was copied")) << result.output;
    EXPECT_TRUE(contains(result, "2 found")) << result.output;
    EXPECT_TRUE(contains(result, "3 found")) << result.output;
    EXPECT_FALSE(contains(result, "4 found")) << result.output;
}

TEST_F(Program, RunsAScriptInEachDrawing)
{
    const auto house = (m_folder / "house.dwg").string(), hut = (m_folder / "hut.dwg").string();
    run("", "LINE 0,0 5,5 \nSAVEAS\n\n" + house + "\nLINE 0,0 9,5 \nSAVEAS\n\n" + hut + "\n");
    const std::string typed =
        "DWGNAME\nCIRCLE 0,0 5\nQSAVE\n(if (= (getvar \"DWGNAME\") \"house.dwg\") (exit 7))\n";
    for (const auto& arguments : {"-s " + file("script", typed), std::string("-s -")}) {
        const auto result = run(arguments + " " + house + " " + hut, typed);
        EXPECT_TRUE(contains(result, "DWGNAME = \"house.dwg\"")) << result.output;
        EXPECT_TRUE(contains(result, "DWGNAME = \"hut.dwg\"")) << result.output;
        EXPECT_EQ(result.code, 7) << "of the worst";
    }
    EXPECT_TRUE(contains(run(house, "SELECT ALL\n\n"), "3 found"));
    EXPECT_TRUE(contains(run(hut, "SELECT ALL\n\n"), "4 found"));
}

// Folders of projects have drawings of the same name, and links to one another.
// Of the fonts, blocks and pictures there, another project has its own.
TEST_F(Program, TellsWhatItTakesFromTheFolderWhereItWasStarted)
{
    const std::string plan = m_folder / "house" / "plan.dwg";
    std::filesystem::create_directory(m_folder / "house");
    file("office.shp", "*0,4,OFFICE\n6,2,0,0\n*65,3,A\n014,010,0\n");
    run("", "COMPILE\noffice.shp\nCIRCLE 0,0 1\nSAVEAS\n\ndoor.dwg\nSAVEAS\n\nhouse/door.dwg\n"
            "-STYLE\nOFFICE\noffice.shx\n0\n1\n0\nN\nN\nTEXT 0,0 1 0\nA\nSAVEAS\n\n" +
                plan + "\n");
    const auto here = run(plan, "-INSERT door\n9,9 1 1 0\n");
    EXPECT_TRUE(contains(here, "office.shx isn't beside the drawing. The one in")) << here.output;
    EXPECT_TRUE(contains(here, "Another one of that name lies beside the drawing")) << here.output;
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
        const auto both = run("-s - a/plan.dwg b/plan.dwg", job);
        EXPECT_TRUE(both.code == 2 && contains(both, "a/plan.dwg, and holds this drawing")) << both.output;
        EXPECT_EQ(run("-s -", ":open a/plan.dwg\n" + job + ":open b/plan.dwg\n" + job).code, 2);
        EXPECT_EQ(run("-s - a/plan.dwg", job + job).code, 0) << "it is its own";
    }
    std::filesystem::create_directories(m_folder / "plots");
    const auto sheets =
        run("-s - a/plan.dwg b/plan.dwg", "PUBLISH\n\nFiles\n" + (m_folder / "plots").string() + "\n");
    EXPECT_TRUE(std::filesystem::exists(m_folder / "plots/plan-Layout1 (2).pdf")) << sheets.output;
    std::filesystem::create_symlink(m_folder / "a/plan.dwg", m_folder / "link.dwg");
    const auto twice = run("-s - a/plan.dwg ./a/plan.dwg link.dwg", "POINT 1,1\nQSAVE\n");
    EXPECT_TRUE(contains(twice, "./a/plan.dwg is the same drawing as a/plan.dwg, and left out"))
        << twice.output;
    EXPECT_TRUE(contains(run("a/plan.dwg", "SELECT ALL\n\n"), "3 found"));
}

TEST_F(Program, StopsAJobWithTheDrawingThatItWorksOnAndTellsWhatIsLeft)
{
    for (const char* const name : {"a.dwg", "b.dwg"})
        run("", "POINT 1,1\nSAVEAS\n\n" + (m_folder / name).string() + "\n");
    file("job", "POINT 2,2\n(progn (setq f (open \"begun\" \"w\")) (write-line \"a\" f) (close f))\n"
                "(repeat 100000000 (setq i 1))\nQSAVE\n");
    const auto stopped =
        run("-s job a.dwg b.dwg 2>&1 & p=$!; for i in $(seq 300); do test -s begun && break; "
            "sleep 0.1; done; kill $p; wait $p #",
            "");
    EXPECT_TRUE(contains(stopped, "b.dwg: the script hasn't begun")) << stopped.output;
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
    const rlimit few{60, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    const auto opened = run("", job);
    setrlimit(RLIMIT_NOFILE, &usual);
    EXPECT_EQ(opened.code, 0) << opened.output;
}

TEST_F(Program, LeavesOtherDrawingsAloneWhenOneIsMissing)
{
    const auto house = (m_folder / "house.dwg").string();
    const std::string openings[] = {
        ":open /nowhere/hut.dwg",
        "OPEN\n/nowhere/hut.dwg",
        "RECOVER /nowhere/hut.dwg",
        "(command \"_OPEN\" \"/nowhere/hut.dwg\")",
        ":window 9",
        ":drop 5 5 /nowhere/hut.dwt",
        "SCRIPT " + file("job.scr", "(command \"_OPEN\" \"/nowhere/hut.dwg\")\nERASE ALL\n\n")};
    for (const std::string& opening : openings) {
        std::filesystem::remove(house);
        const auto result =
            run("", "LINE 0,0 5,5 \nSAVEAS\n\n" + house + "\n" + opening +
                        "\nERASE ALL\n\nQSAVE\n:close\nNEW\n:open " + house + "\nSELECT ALL\n\n");
        EXPECT_TRUE(contains(result, "The script goes on where")) << result.output;
        EXPECT_TRUE(contains(result, "1 found")) << result.output;
        EXPECT_FALSE(contains(result, "ERASE")) << result.output;
    }
    const std::string jobs = "-s " + file("job", "DWGNAME\n") + " ";
    std::filesystem::create_symlink("round.dwg", m_folder / "round.dwg"); // leads nowhere, either
    const auto all = run(jobs + house + " /nowhere/hut.dwg round.dwg " + house, "");
    EXPECT_EQ(all.code, 2);
    EXPECT_TRUE(contains(all, "/nowhere/hut.dwg: it isn't there")) << all.output;
    EXPECT_TRUE(contains(all, "DWGNAME = \"house.dwg\"")) << all.output;

    std::filesystem::copy_file(house, m_folder / "house_recover.dwg"); // as a crash leaves it
    std::filesystem::permissions(m_folder / "house_recover.dwg", std::filesystem::perms::owner_read);
    EXPECT_TRUE(contains(run(jobs + "house.dwg house_recover.dwg", ""), "house_recover.dwg only holds"));
    const auto afterCrash = run(jobs + house, "");
    EXPECT_TRUE(contains(afterCrash, "DWGNAME = \"house.dwg\"")) << afterCrash.output;
    EXPECT_EQ(afterCrash.code, 0);

    const auto result =
        run("-s " + file("script", "LINE 0,x 0,0 5,5 \nOPEN\n" + house + "\nSELECT ALL\n\n"), "");
    EXPECT_TRUE(contains(result, "1 found")) << "mistakes before it don't matter:\n" << result.output;
}

// Else it would erase, draw on or send what another day has left.
TEST_F(Program, MeansNothingOldByANameThatAScriptCouldntMakeAnew)
{
    const std::string dxf = (m_folder / "part.dxf").string(), dwg = (m_folder / "part.dwg").string(),
                      sat = (m_folder / "part.sat").string(), pdf = (m_folder / "part.pdf").string(),
                      kept = (m_folder / "kept.dwg").string(), plot = "\n\n\n" + pdf + "\nN\nY\n",
                      attach = "-PDFATTACH " + pdf + " 1 0,0 1 0\n", list = file("list.txt", "old"),
                      report = file("ball.mpr", "old"), shapes = (m_folder / "own").string(),
                      fresh = (m_folder / "fresh.dwg").string();
    const auto readWith = [](const std::string& path) {
        return "\n(if (open \"" + path + "\" \"r\") (entdel (entlast)))\n";
    };
    file("own.shp", "*130,3,BOX\n014,010,0\n");
    ASSERT_EQ(run("", "POINT 1,1\nDXFOUT " + dxf + "\n\n-WBLOCK " + dwg + "\n*\n-PLOT\nN\nModel" + plot +
                          "SPHERE 0,0,0 1\nACISOUT L  " + sat + "\nCOMPILE " + shapes + ".shp\n")
                  .code,
              0);
    file("own.shp", "no shapes");
    std::filesystem::copy_file(dwg, kept);
    const int colleague = ::open((m_folder / "kept.DWL2").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    flock(colleague, LOCK_EX);
    const std::string count = "\n(exit (+ 4 (sslength (ssget \"X\"))))\n";
    const std::pair<std::string, int> cases[] = {
        {"-GROUP C G\n\n1,1\n\n-GROUP C G\nY\n\nW 50,50 60,60\n\nERASE G G\n\n", 6},
        {"-GROUP C G\n\n1,1\n\n-GROUP C G\nN\nERASE G G\n\n", 5},
        {"UCS O 3,3\nUCS S U\nUCS W\nUCS S U\nUCS R U\nERASE 2,2\n\n", 6},
        {"DXFOUT " + dxf + "\nO\nW 50,50 60,60\n\nDXFIN " + dxf + "\n", 6},
        {"-WBLOCK " + dwg + "\n\n0,0 W 50,50 60,60\n\n-INSERT " + dwg + "\n0,0 1 1 0\n", 6},
        {"DXFOUT " + dxf + "\n\nDXFIN " + dxf + "\n", 8},
        {"ACISOUT 50,50  " + sat + "\nACISIN " + sat + "\n", 6},
        {"-ATTEXT C nothere " + list + readWith(list), 6},
        {"MASSPROP 50,50  Y " + report + readWith(report), 6},
        {"(command \"_MASSPROP\" \"50,50\" \"\" \"_Y\" \"" + report + "\")" + readWith(report), 6},
        {"PUBLISH Gone\n" + pdf + readWith(pdf), 6},
        {"NOTLOADED " + list + readWith(list), 6},
        {"SAVEAS 1999 " + dwg + "\n-INSERT " + dwg + "\n0,0 1 1 0\n", 6},
        {"SAVEAS 1999 " + dwg + "\n-INSERT " + kept + "\n0,0 1 1 0\n", 7},
        // … but the next command means its own file
        {"MASSPROP ALL \n\n-INSERT " + dwg + "\n0,0 1 1 0\n", 7},
        {"MASSPROP\n-INSERT " + dwg + "\n0,0 1 1 0\n", 7},
        {"NOTLOADED " + dwg + "\n-INSERT " + dwg + "\n0,0 1 1 0\n", 7},
        // … nor what was written a moment before
        {"-BLOCK A 0,0 1,1\n\n-WBLOCK " + fresh + "\nA\n-WBLOCK " + fresh + "\nB\n-INSERT P=" + fresh +
             "\n0,0 1 1 0\n",
         5},
        {"COMPILE " + shapes + ".shp\nLOAD " + shapes +
             ".shx\n(tblnext \"STYLE\" T)\n(if (tblnext \"STYLE\") (entdel (entlast)))\n",
         6},
        {"-PLOT\nN\nNix" + plot + attach, 6},
        {"-PLOT\nN\nModel" + plot + attach, 7},
        {"-LAYER M T\nF 0\nA S S\n\n\nT 0\nA S S\n-LAYER A R S\n\n\nERASE 1,1\n", 5},
        {":open " + kept + "\nPOINT 5,5\nQSAVE\n:window 1\n-INSERT " + kept + "\n0,0 1 1 0\n", 6},
        {":open " + kept + "\nZOOM E\nQSAVE\n:window 1\n-INSERT " + kept + "\n0,0 1 1 0", 7},
        {"SAVEAS 2018 " + dwg + "\n:open " + dwg + "\n", 2}}; // nothing of what follows is done
    for (const auto& [script, left] : cases) {
        const auto result = run("", "POINT 1,1\nPOINT 5,5\n" + script + count);
        EXPECT_EQ(result.code, left) << script << result.output;
    }
    ::close(colleague);
}

TEST_F(Program, LeavesOtherSheetsAloneWhenOneIsMissing)
{
    const std::string program = "(setvar \"CTAB\" \"Nosuch\")";
    const std::string empties =
        "(progn (setvar \"CTAB\" \"Layout1\") "
        "(entdel (ssname (ssget \"X\" '((0 . \"VIEWPORT\"))) 0)) (command \"MSPACE\"))";
    for (const std::string& choice :
         {std::string("-LAYOUT S Nosuch"), std::string("CTAB Nosuch"), program, std::string("PSPACE"),
          std::string("(progn (setvar \"CTAB\" \"Layout1\") (setvar \"CVPORT\" 9))"), empties,
          "SCRIPT " + file("job.scr", program + "\nERASE ALL\n\n")}) {
        const auto result =
            run("-s " + file("script", "LINE 0,0 5,5 \n" + choice +
                                           "\n; for it alone\nERASE ALL\n\n-LAYOUT N Other\nERASE ALL\n\n"
                                           "-LAYOUT S Layout1\nMODEL\nSELECT ALL\n\n:dance\n"),
                "");
        EXPECT_TRUE(contains(result, "script:2: the layout or viewport isn't shown")) << result.output;
        EXPECT_TRUE(contains(result, "Layout to show <Layout1>: Layout1")) << result.output;
        EXPECT_TRUE(contains(result, "1 found")) << result.output;
        EXPECT_FALSE(contains(result, "ERASE")) << result.output;
        EXPECT_TRUE(contains(result, "script:13: not understood")) << result.output;
    }
}

TEST_F(Program, MeansNothingOldByWhatItLeftOutForAMissingPlace)
{
    const std::string part = (m_folder / "part.dwg").string(), sheet = "-LAYOUT S Nosuch\n",
                      drawing = ":open /nowhere/hut.dwg\n", insert = "-INSERT " + part + "\n0,0 1 1 0\n",
                      count = "\n(exit (+ 4 (if (setq s (ssget \"X\")) (sslength s) 0)))\n";
    ASSERT_EQ(run("", "SPHERE 9,9,9 1\nACISOUT L  part.sat\nERASE L \nPOINT 1,1\n-WBLOCK " + part +
                          "\n*\nSAVEAS 2018 old part.dwg\n")
                  .code,
              0);
    const std::pair<std::string, int> cases[] = {
        {sheet + "LINE 0,0 1,1 \nMODEL\nERASE L \n", 5},
        {sheet + "(progn (command \"_LINE\" \"0,0\" \"1,1\" \"\"))\nMODEL\n(entdel (entlast))\n", 5},
        {sheet + "(entmake '((0 . \"POINT\") (10 2 2 0)))\nMODEL\n(entdel (entlast))\n", 5},
        {"SELECT 1,1 \n" + sheet + "SELECT ALL \nMODEL\nERASE P \n", 5},
        {"COPYCLIP ALL\n\n" + sheet + "COPYCLIP ALL\n\nMODEL\nPASTECLIP 5,5\n", 5},
        {"COPYCLIP ALL\n\n" + drawing + "COPYCLIP ALL\n\n:new\nPASTECLIP 5,5\n", 4},
        {drawing + "-WBLOCK\n" + part + "\n\n0,0\nALL\n\n:new\n" + insert, 4},
        {drawing + "SAVEAS 2018 old part.dwg\n:open old part.dwg\n", 2},
        {drawing + "ACISOUT ALL  part.sat\n:new\nACISIN part.sat\n", 4},
        // … but what they have only looked at, or read, is there
        {"SELECT 1,1 \n" + sheet + "ZOOM E\n-LAYER M x \nMODEL\nERASE P \n", 4},
        {drawing + insert + ":new\n" + insert, 5},
        {drawing + "LINE 0,0 1,1 \n:window 1\nERASE L \n", 4}};
    for (const auto& [script, left] : cases) {
        const auto result = run("", "POINT 1,1\n" + script + count);
        EXPECT_EQ(result.code, left) << script << result.output;
    }
}

// Another room's area would stand on the plan.
TEST_F(Program, WritesNothingOldWhereAScriptCouldntMeasureOrCalculate)
{
    const std::string write = "(command \"_TEXT\" \"0,0\" 1 0 (rtos (getvar \"AREA\")))\n";
    const std::pair<std::string, int> cases[] = {
        {"AREA O 3,3\n" + write, 6},
        {"AREA\nA\nO\n9,5\n3,3\n\n\n" + write, 6},
        {"DIST 0,0 5,0\nDIST 0,0 cen 15,15\n(command \"_CIRCLE\" \"0,0\" (getvar \"DISTANCE\"))\n", 6},
        {"(setq q 5)\n(setq q (/ 1 0))\nCIRCLE 0,0 !q\n", 6},
        {"ID 5,5\nID end 15,15\nCIRCLE (getvar \"LASTPOINT\") 2\n", 6},
        // … but behind an Enter too many, or another mistake, it is there, and where Escape ends a sum
        {"(command \"_AREA\" \"_A\" \"_O\" \"9,5\" \"\")\n(command)\n" + write, 7},
        {"\n" + write, 7},
        {"(setq q 5)\n(setq p (/ 1 0))\nCIRCLE 0,0 !q\n", 7}};
    for (const auto& [script, left] : cases) {
        const auto result = run("", "CIRCLE 9,9 4\nCIRCLE 5,9 1\nAREA O 9,5\n" + script +
                                        "(exit (+ 4 (sslength (ssget \"X\"))))\n");
        EXPECT_EQ(result.code, left) << script << result.output;
    }
}

// Else the next word would be taken for what was missed.
TEST_F(Program, LeavesACommandWhosePlaceWasMissed)
{
    const std::pair<const char*, int> cases[] = {
        {"COPY L  cen 15,15 5,0 \n", 5},
        {"CIRCLE cen 15,15 3 4\n", 5},
        {"CIRCLE .x 15,x 3 4\n", 5},
        {"CIRCLE m2p 0,0 end 15,15 3 4\n", 5},
        {"CIRCLE 0,0 (car 5) 3\n", 5},
        {"ID 5,5\nID end 15,15\nCIRCLE @1,0 2\n", 5},
        {"ID 5,5\nID !nowhere\nCIRCLE @1,0 2\n", 5},
        {"LINE 5,5 !nowhere\nCIRCLE @1,0 2\n", 5},
        {"CIRCLE cen 1,0 3\n", 6},
        // … but a missing radius is no place
        {"CIRCLE 5,5 !nowhere\nCIRCLE @1,0 2\n", 6},
        // … but selections go on behind an empty window or a failed expression
        {"SELECT 15,15 20,20 1,0 \nCOPY P  0,0 5,0 \n", 6},
        {"COPY (ssname nil 0) 1,0  0,0 5,0 \n", 6}};
    for (const auto& [script, left] : cases) {
        const auto result =
            run("", "CIRCLE 0,0 1\n" + std::string(script) + "(exit (+ 4 (sslength (ssget \"X\"))))\n");
        EXPECT_EQ(result.code, left) << script << result.output;
    }
}

// Every night, until no backup holds anything either.
TEST_F(Program, ReplacesNoWorkByADrawingThatIsEmptyOnlyForARefusal)
{
    const std::string plan = (m_folder / "plan.dwg").string(), save = "SAVEAS\n2018\n" + plan + "\nY\n",
                      refused = "DXFIN /nowhere/plan.dxf\n", empty = ":open " + plan + "\nERASE ALL\n\n",
                      count = ":open " + plan + "\n(exit (+ 4 (if (setq s (ssget \"X\")) (sslength s) 0)))\n";
    const std::pair<std::string, int> cases[] = {
        {refused + save, 5},
        {"(load \"nix.lsp\")\nPLANE\n-WBLOCK " + plan + "\n*\n", 5},
        {empty + refused + "QSAVE\n", 5},
        // … but not what somebody empties on purpose, or fills all the same
        {empty + "QSAVE\n" + refused + save, 4},
        {":open " + plan + "\nLINE 0,x\nERASE ALL\n\nQSAVE\n", 4},
        {refused + "ERASE ALL\n\n" + save, 5}, // there was nothing to erase
        {refused + "POINT 2,2\nPOINT 3,3\n" + save, 6}};
    for (const auto& [script, left] : cases) {
        ASSERT_EQ(run("", "POINT 1,1\n-WBLOCK " + plan + "\n*\n").code, 0);
        const auto result = run("", script);
        EXPECT_EQ(run("", count).code, left) << script << result.output;
    }
}

TEST_F(Program, TellsPlainlyWhatItCantUse)
{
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
    const char* const done[] = {"-LAYER M New\n\n", "ERASE ALL\n\nOOPS\n", "ERASE ALL\n\nERASE ALL\n\n",
                                "BOX 0,0 5,5 5\nMASSPROP L\n\nN\n"};
    const auto codeOf = [&](const std::string& typed) {
        return run("", "LINE 0,0 10,0 \nTEXT 0,20 1 0 word\n" + typed).code;
    };
    for (const char* const typed : refused)
        EXPECT_EQ(codeOf(typed), 2) << typed;
    for (const char* const typed : done)
        EXPECT_EQ(codeOf(typed), 0) << typed;
    EXPECT_EQ(codeOf("SCRIPT " + file("job.scr", "UNION ALL\n\n") + "\n"), 2);
    EXPECT_EQ(codeOf("SCRIPT " + file("job.scr", "-LAYER M a/b\n") +
                     "\nPOINT 1,1\n(exit (if (tblsearch \"LAYER\" \"POINT\") 3 5))\n"),
              5);
    EXPECT_EQ(
        codeOf("SCRIPT " +
               file("job.scr", "STUHL\nALL\n\nPOINT 1,1\n(stuhl)\nPOINT 2,2\nCIRCLE 0,0 x 5\nPOINT 3,3\n") +
               "\nPOINT 4,4\n(exit (sslength (ssget \"X\" '((0 . \"POINT\")))))\n"),
        4)
        << "nobody types RESUME";
    for (const auto& [behind, code] : {std::pair("POINT 2,2\n", 2), std::pair("\n; done\n", 0)})
        EXPECT_EQ(codeOf("SCRIPT " +
                         file("job.scr", "SCRIPT " + file("next.scr", "POINT 1,1\n") + "\n" + behind) + "\n"),
                  code)
            << "SCRIPT doesn't come back for " << behind;
    EXPECT_EQ(codeOf("HPCOLOR nosuch\nPOINT 1,1\n(exit (+ 3 (sslength (ssget \"X\"))))\n"), 6)
        << "the value isn't asked for until the end of the script";
    EXPECT_EQ(codeOf("(setvar \"CMDECHO\" 0)\n(command \"_.UNION\" \"_ALL\" \"\")\n"), 2)
        << "a silent program";
    const std::string town = m_folder / "town.dwg", plan = m_folder / "plan.dwg";
    EXPECT_EQ(codeOf("SAVEAS 2018 " + town + "\n:close\n:new\n-XREF A " + town + "\n0,0 1 1 0\nSAVEAS 2018 " +
                     plan + "\n"),
              0);
    std::filesystem::remove(town);
    for (const std::string& typed :
         {":open " + plan, "-XREF A " + plan + "\n0,0 1 1 0", "-INSERT " + plan + "\n0,0 1 1 0"})
        EXPECT_EQ(codeOf(typed + "\n"), 2) << "the town is missing: " << typed;
}

// Windows count from 1. Without the missing drawing the second one is another than was meant.
TEST_F(Program, LeavesDrawingsAloneThatStandInThePlaceOfAMissingOne)
{
    const std::string one = m_folder / "one.dwg", two = m_folder / "two.dwg";
    ASSERT_EQ(run("", "CIRCLE 0,0 1\nSAVEAS 2018 " + one + "\nSAVEAS 2018 " + two + "\n").code, 0);
    const std::string before = ":open " + one + "\n", behind = ":open " + two + "\n",
                      isEmpty = "(if (not (ssget \"X\")) (exit 4))\n";
    const struct {
        std::string windows;
        bool isErased;
    } rows[] = {{before + ":open missing.dwg\n" + behind + ":window 2\n", false},
                {":open missing.dwg\n" + before + behind + ":window 1\n", false},
                {before + "OPEN missing.dwg\n" + behind + ":window 2\n", false},
                {before + ":open missing.dwg\n:close\n" + behind + ":window 2\n", true}};
    for (const auto& row : rows)
        EXPECT_EQ(run("", row.windows + "ERASE ALL \n" + before + isEmpty + behind + isEmpty).code == 4,
                  row.isErased)
            << row.windows;
}

TEST_F(Program, LeavesAQuestionForACommandOfAListProgram)
{
    const auto result =
        run("", "(defun c:hut () (princ \"it stands\") (princ))\nLINE 0,0 5,5\n\nTRIM\nHUT\n");
    EXPECT_TRUE(contains(result, "it stands")) << result.output;
    const std::string cross = "LINE 5,-5 5,5 \nLINE 0,0 10,0 \nFILLET R 2\n";
    const std::string width = "(exit (fix (cadr (assoc 11 (entget (entlast))))))\n";
    for (const char* const trim :
         {"TRIM  8,0 \n", "TRIM\n\n8,0\n\n", "(command \"TRIM\" \"\" \"8,0\" \"\")\n"})
        EXPECT_EQ(run("", cross + trim + width).code, 5) << trim;
    EXPECT_EQ(run("", cross + "TRIM\nN\n4,0\n5,1\n").code, 0) << "its option";
    EXPECT_EQ(run("", "PLINE 0,0 10,0\nARC 15,5\nLINE 15,9 10,9 \n").code, 0);
    EXPECT_TRUE(contains(run("", "PLINE 0,0 10,0\nARC 20,0 25,5 30,0\nLINE 0,0 5,5 \n"),
                         ":2: ARC is taken as an option"));
    const auto sheet = run("", "LINE 0,0 5,5 \n-LAYER M Frame\n\n\n" // which begins it again
                               "(command \"_-LAYOUT\" \"_Set\" \"Layout1\")\nERASE ALL \n"
                               "(exit (sslength (ssget \"_X\" '((0 . \"LINE\")))))\n");
    EXPECT_EQ(sheet.code, 1) << "the model stays: " << sheet.output;
    // One that is refused for itself isn't begun for ever.
    EXPECT_EQ(run("", "(command \"_TRIM\" \"\" (list nil '(5 0)) \"\")\n").code, 2);
}

// Between commands blocks are drawn anew whose labels have changed, and hatches follow what is drawn anew.
TEST_F(Program, RedoesStepsOfHatchesBesideLabelsThatTellAnArea)
{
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
    for (const auto& [option, says] : {std::pair("-h", "-p PROFILE_FOLDER "), {"--version", "25"}}) {
        const auto result = run(option, "");
        EXPECT_EQ(result.code, 0) << option;
        EXPECT_TRUE(contains(result, says)) << result.output;
    }
}

TEST_F(Program, LeavesACommandWhenTheUserTurnsToAnotherDrawing)
{
    const auto result = run(
        "", "LINE 1,1 2,1\n:new\nLINE 0,0 5,5\n:new\nCIRCLE 0,0\n:close\n:window 1\nDWGNAME\nSELECT ALL\n\n");
    EXPECT_TRUE(contains(result, "DWGNAME = \"Drawing1.dwg\"")) << result.output;
    EXPECT_TRUE(contains(result, "1 found")) << "what was drawn stays: " << result.output;
}

TEST_F(Program, GivesNewDrawingsOtherNamesThanOpenFilesHave)
{
    const std::string saved = (m_folder / "Drawing1.dwg").string();
    run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + saved + "\n");
    const auto result = run(saved, ":new\nDWGNAME\n");
    EXPECT_TRUE(contains(result, "DWGNAME = \"Drawing2.dwg\"")) << result.output;
}

// The symbol was changed in one window, and fetched in the other.
TEST_F(Program, TellsThatAnotherDrawingHoldsWhatItsFileLacks)
{
    const std::string lamp = (m_folder / "lamp.dwg").string();
    const auto runAfter = [&](const std::string& change, const std::string& script) {
        std::filesystem::remove(lamp);
        const std::string open =
            "CIRCLE 0,0 5\nSAVEAS 2018\n" + lamp + "\n:new\n-XREF A " + lamp + "\n0,0 1 1 0\n";
        return run("-s " + file("script", open + ":window 1\n" + change + ":window 2\n" + script), "");
    };
    for (const std::string& fetches :
         {"-INSERT new=" + lamp + "\n0,0 1 1 0\n", std::string("-XREF R lamp\n"),
          "-LAYOUT T " + lamp + "\n*\n", "-LAYER A I " + lamp + "\n", "NEW\n" + lamp + "\n"}) {
        const Result result = runAfter("CIRCLE 0,0 20\n", fetches);
        EXPECT_TRUE(contains(result, "lamp.dwg is open here with changes")) << fetches << result.output;
    }
    const std::string plot = "-PLOT N\nModel\n\n\n" + (m_folder / "plan.pdf").string() + "\nN\nY\n";
    for (const std::string change : {"CIRCLE 0,0 20\n", "ZOOM E\n"}) {
        const Result result = runAfter(change, plot);
        EXPECT_EQ(contains(result, "plotted as they were: lamp"), change != "ZOOM E\n") << result.output;
    }
}

TEST_F(Program, GoesToADrawingThatIsOpenAlready)
{
    const auto house = (m_folder / "house.dwg").string();
    const auto result =
        run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + house + "\n:new\nOPEN\n" + house + "\nDWGNAME\nQUIT\n");
    EXPECT_TRUE(contains(result, "DWGNAME = \"house.dwg\"")) << result.output;
    EXPECT_FALSE(contains(result, "in use")) << result.output;
    EXPECT_FALSE(contains(result, "CLOSE")) << "nobody has typed it: " << result.output;
}

TEST_F(Program, PublishesAListOfSheetsFromItsEmptyFirstDrawing)
{
    const auto path = [this](const char* name) { return (m_folder / name).string(); };
    run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + path("house") + "\nPUBLISH\n\nKeep\n" + path("list") + "\nO\n" +
                path("a.pdf") + "\n");
    const auto result = run("", "PUBLISH\n" + path("list.dsd") + "\n" + path("b.pdf") + "\nDWGNAME\n");
    EXPECT_TRUE(std::filesystem::exists(path("b.pdf"))) << result.output;
    EXPECT_TRUE(contains(result, "DWGNAME = \"Drawing1.dwg\"")) << result.output;
}

TEST_F(Program, MissesNoPictureThatNoPublishedSheetShows)
{
    const auto path = [this](const char* name) { return (m_folder / name).string(); };
    run("-s " + file("write", "CIRCLE 5,5 2\n:picture " + path("photo.png") + "\n"), "");
    run("", "-LAYER M aids \nIMAGEATTACH " + path("photo.png") +
                "\n0,0\n10\n0\n-LAYER S 0 F aids \nLINE 1,1 2,1\n\n" + "SAVEAS\n\n" + path("house") +
                "\nPUBLISH\n\nKeep\n" + path("list") + "\nO\n" + path("a.pdf") + "\n");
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
    EXPECT_EQ(result.code, 5) << result.output;
    EXPECT_TRUE(std::filesystem::exists(path("a.pdf"))) << result.output;
}

TEST_F(Program, WritesNoSheetOrPictureOverWhatTheDrawingShows)
{
    const auto part = (m_folder / "part.dwg").string(), photo = (m_folder / "photo.png").string();
    run("-s " + file("make", "CIRCLE 5,5 2\nSAVEAS\n\n" + part + "\n:picture " + photo + "\n"), "");
    const auto contents = [&] {
        std::string all;
        for (const auto& name : {part, photo}) {
            std::ifstream stream(name, std::ios::binary);
            all.append(std::istreambuf_iterator<char>(stream), {});
        }
        return all;
    };
    const std::string before = contents();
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
    const struct {
        const char *name, *written, *attach, *place;
    } rows[] = {{"part.dwg", "SAVEAS\n\n", "-XREF A ", "\n0,0 1 1 0\n"},
                {"photo.png", ":picture ", "IMAGEATTACH ", "\n0,0\n10\n0\n"}};
    for (const auto& row : rows) {
        const auto shown = (m_folder / row.name).string();
        run("-s " + file("write", "CIRCLE 5,5 2\n" + (row.written + shown) + "\n"), "");
        std::filesystem::remove(house);
        run("-s " + file("attach", row.attach + shown + row.place + "SAVEAS\n\n" + house + "\n"), "");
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
    const auto result = run("", "LINE 1,1 2,1\n\nSAVEAS\n\n" + house + "\nSHELL\n" + ZORV + " -p " +
                                    (m_folder / "other").string() + " -s " + script + "\n");
    EXPECT_TRUE(contains(result, "It is open for reading only.")) << result.output;
    EXPECT_TRUE(contains(result, "DWGNAME = \"house.dwg\"")) << result.output;
}

TEST_F(Program, LoadsListProgramsWithDrawings)
{
    run("", "QUIT\n"); // makes the folder
    for (const char* name : {"zorv.lsp", "zorv.mnl"})
        std::ofstream(m_folder / "profile/data/zorv" / name) << "(princ \"\\nread: " << name << "\\n\")";
    const auto result = run("", ":new\nQUIT\n");
    const auto count = [&](const std::string& text) {
        int found = 0;
        for (auto at = result.output.find(text); at != std::string::npos;
             at = result.output.find(text, at + 1))
            ++found;
        return found;
    };
    EXPECT_EQ(count("read: zorv.lsp"), 1) << "the first drawing's: " << result.output;
    EXPECT_EQ(count("read: zorv.mnl"), 2) << result.output;
    EXPECT_EQ(count("with each drawing?"), 1) << result.output;
}

// The lines of the script were written for the drawing, and nobody else is there.
TEST_F(Program, GivesNoAnswersToProgramsThatBeginWithADrawing)
{
    const std::filesystem::path own = m_folder / "profile/data/zorv";
    std::filesystem::create_directories(own);
    run("", "SAVEAS\n\nplan.dwg\n");
    for (const std::string start :
         {"(setq p (getstring \"Project: \"))", "(defun s::startup () (setq p (getpoint \"Point: \")))",
          "(defun s::startup () (initget 1 \"A B\") (setq p (getkword \"A or B: \")))",
          "(defun s::startup () (command \"_.CIRCLE\" '(9 9)))"}) {
        std::ofstream(own / "zorvdoc.lsp") << start;
        const auto asked = run("-s - plan.dwg", "POINT 1,1\n:open plan.dwg\nPOINT 2,2\nPOINT 3,3\n"
                                                "(exit (+ (if p 10 4) (sslength (ssget \"X\"))))\n");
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
    for (const std::string& drawing : {house, backup}) {
        const auto result = run(drawing, "SELECT ALL\n\n");
        EXPECT_TRUE(result.code == 0 && contains(result, "1 found")) << result.output;
    }
    std::filesystem::resize_file(house, std::filesystem::file_size(house) / 2);
    for (const std::string& drawing : {house, file("notes.txt", "no drawing")}) {
        const auto result = run(drawing, "DWGNAME\n");
        EXPECT_EQ(result.code, 2) << drawing;
        EXPECT_FALSE(contains(result, "DWGNAME")) << result.output;
    }
}

// At night its share may not be mounted.
TEST_F(Program, TellsWhichFilesOfTheOfficeAreAway)
{
    const std::filesystem::path office = m_folder / "office";
    std::filesystem::create_directories(m_folder / "zorv");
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
    run("", "-LAYER N Frame \nSAVEAS\nTemplate\n" + (office / "plan.dwt").string() + "\n\n\n");
    const auto present = run("", ":new\n(exit (if (tblsearch \"LAYER\" \"Frame\") ours 4))\n");
    EXPECT_EQ(present.code, 5) << present.output;
    unsetenv("XDG_CONFIG_DIRS");
}

TEST_F(Program, StartsWithDamagedSettingsAndKeepsThem)
{
    run("", "QUIT\n");
    const auto folder = m_folder / "profile/config/zorv";
    for (const char* left : {"settings.db-wal", "settings.db-shm"})
        std::filesystem::remove(folder / left);
    std::ofstream(folder / "settings.db") << std::string(5000, 'x');
    const auto result = run("", "QUIT\n");
    EXPECT_EQ(result.code, 0);
    EXPECT_TRUE(contains(result, "could not be read")) << result.output;
    int kept = 0;
    for (const auto& entry : std::filesystem::directory_iterator(folder))
        kept += entry.path().string().find("damaged") != std::string::npos;
    EXPECT_EQ(kept, 1);
}

TEST_F(Program, KeepsSettingsForTheNextStart)
{
    run("", "PICKBOX 9\nSAVETIME 30\nCURSORSIZE 40\nOSMODE 5\nATTDIA 0\nLOGFILEMODE 1\nQUIT\nY\n");
    const auto next = run("", "PICKBOX\n\nSAVETIME\n\nCURSORSIZE\n\nOSMODE\n\nATTDIA\n\nLOGFILENAME\n");
    for (const char* each : {"PICKBOX <9>", "SAVETIME <30>", "CURSORSIZE <40>", "OSMODE <5>", "ATTDIA <0>"})
        EXPECT_TRUE(contains(next, each)) << next.output;
    const auto log = next.output.substr(next.output.find("LOGFILENAME = \"") + 15);
    EXPECT_TRUE(std::filesystem::exists(log.substr(0, log.find('"')))) << "logging goes on: " << log;
    EXPECT_TRUE(contains(run("", "ISAVEBAK 0\n"), "ISAVEBAK stays 0 from now on"));
    EXPECT_FALSE(contains(run("", "ISAVEBAK 0\nSAVETIME 0\nSAVETIME 5\n"), "stays 0")) << "no news";
}

TEST_F(Program, StartsWithoutFontsAndSaysThatMemoryIsMissing)
{
    const auto said = m_folder / "said";
    const auto start = [&](const char* limit) {
        const auto call = std::string(limit) + "FONTCONFIG_FILE=" + file("fonts", "<fontconfig/>") + " " +
                          ZORV + " -p " + (m_folder / "profile").string() + " -s " +
                          file("typed", "LINE\n0,0\n1,1\n\n") + " > " + said.string() + " 2>&1";
        const int code = WEXITSTATUS(std::system(call.c_str()));
        std::ifstream lines(said);
        return Result{code, {std::istreambuf_iterator<char>(lines), {}}};
    };
    EXPECT_EQ(start("").code, 0);
    const Result small = start("ulimit -v 130000; ");
    EXPECT_EQ(small.code, 1) << small.output;
    EXPECT_TRUE(contains(small, "there isn't enough memory to start")) << small.output;
}

TEST_F(Program, EndsWhatNeedsMoreMemoryThanThereIsAndSavesStill)
{
    const auto program = std::string(ZORV) + " -p " + (m_folder / "profile").string();
    for (const std::string typed : {
             "-ARRAY\nALL\n\nR\n9000\n9000\n2\n2\n",
             "-BLOCK\nB\n0,0\nALL\n\nMINSERT\nB\n0,0\n1\n1\n0\n3000\n3000\n2\n2\n", // only drawing it does
         }) {
        const auto plan = m_folder / "plan.dwg", said = m_folder / "said";
        std::filesystem::remove(plan);
        const auto script = file("typed", "(setenv \"MaxArray\" \"100000000\")\nLINE\n0,0\n1,1\n\n" + typed +
                                              "LINE\n3,3\n4,4\n\nSAVEAS\n\n" + plan.string() + "\n");
        // Else each thread reserves room, and how many do depends on how busy the machine is.
        const auto call =
            "ulimit -v 600000; MALLOC_ARENA_MAX=1 " + program + " -s " + script + " > " + said.string();
        EXPECT_EQ(WEXITSTATUS(std::system(call.c_str())), 2) << typed;
        EXPECT_TRUE(std::filesystem::exists(plan)) << typed;
        std::ifstream lines(said);
        const std::string all{std::istreambuf_iterator<char>(lines), {}};
        EXPECT_NE(all.find("There isn't enough memory for that"), std::string::npos) << all;
    }
}

TEST_F(Program, SavesChangedDrawingsWhenItCrashes)
{
    const auto drawing = (m_folder / "plan").string();
    const auto typed = file("typed", "LINE\n1,1\n2,2\n\nSAVEAS\n\n" + drawing +
                                         "\nLINE\n3,3\n4,4\n\nNEW\n\n:picture done.png\n");
    const auto program = std::string(ZORV) + " -p " + (m_folder / "profile").string();
    const auto crash = "cd " + m_folder.string() + "; (cat " + typed +
                       "; until test -s done.png; do sleep 0.1; done; chmod 600 plan.dwg; kill -SEGV $(cat "
                       "pid)) | " +
                       "timeout 60 sh -c 'echo $$ > pid; exec " + program + " > said 2>&1'";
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
    const auto saved = run(drawing + "_recover.dwg",
                           "(zerop (getvar \"DBMOD\"))\nERASE\nALL\n\nQSAVE\n" + kept + "\nQUIT\n");
    EXPECT_TRUE(contains(saved, "\nnil\n")) << "whoever closes it is asked first";
    EXPECT_TRUE(contains(saved, "2 found") && contains(saved, ("<" + drawing + ".dwg>").c_str()))
        << saved.output;
    EXPECT_TRUE(std::filesystem::exists(kept)) << "what was rescued gets a name";
}

// Layers and styles of one name: what they refer to belongs to the look of all that has them.
#include "database/clone/cloner.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbTableStyle.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

namespace
{
constexpr const char* schedule =
    "(entmake '((0 . \"TABLE\") (10 1 7 0) (91 . 1) (92 . 1) (280 . 1) (281 . 1) (141 . 1.0) (142 . 9.0) "
    "(171 . 1) (1 . \"bars\")))\n";
constexpr const char* note =
    "(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (290 . 1) (304 . \"note\") (12 7 5 0) "
    "(301 . \"}\")))\n";
constexpr const char* dimension =
    "(entmake '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (14 4 0 0) (10 0 2 0)))\n";
constexpr const char* narrow = "-STYLE\nStandard\nromans.shx\n0\n0.3\n0\nN\nN\nN\n";
constexpr const char* wide = "-STYLE\nWide\nromans.shx\n0\n2\n0\nN\nN\nN\n";
constexpr const char* renamed = "RENAME\nS\nStandard\nOffice\n";

std::string zigzag(const std::string& dashes)
{
    return "-LINETYPE L " + dashes + "\nzorv.lin\n\nRENAME\nLT\n" + dashes + "\nZIG\n";
}
constexpr const char* onLayer = "-LAYER M W\nL ZIG\nW\n\n";

// By the dimensions there.
std::string shownIn(ZrDbObjectId block)
{
    std::string all;
    for (const ZrDbObjectId id : zr::entitiesOf(block))
        if (const ZrDbObjectPointer<ZrDbDimension> dimension(id); dimension)
            all += zr::toUtf8(dimension->shownText()) + " ";
    return all;
}

class CarriedStyles : public Drafting
{
protected:
    // Of all words, once they are single texts.
    std::string widthsOfLetters()
    {
        return ofAllWords("(rtos (cdr (assoc 41 (tblsearch \"STYLE\" s))) 2 1)");
    }
    std::string heightsAndWords()
    {
        return ofAllWords("(rtos (cdr (assoc 40 (entget e))) 2 2) \":\" (cdr (assoc 1 (entget e)))");
    }
    std::string lengths() { return ofAllWords("(cdr (assoc 1 (entget e)))"); }

    const TemporaryFolder m_folder;

private:
    std::string ofAllWords(const std::string& told)
    {
        type("EXPLODE ALL \nEXPLODE ALL \nEXPLODE ALL \n(setq all \"\" e (entnext))\n"
             "(while e (if (setq s (cdr (assoc 7 (entget e)))) (setq all (strcat all " +
             told + " \" \"))) (setq e (entnext e)))\n(setvar \"USERS1\" all)\n");
        return variable<std::string>(L"USERS1");
    }
};
} // namespace

TEST_F(CarriedStyles, OfTablesAndNotesKeepTheirLetters)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type(narrow + std::string(schedule) + note + "-WBLOCK\n" + plan + "\n*\n" + renamed + wide);
    EXPECT_EQ(widthsOfLetters(), "0.3 0.3 ") << "nothing is called Standard";
    for (const bool isMerged : {false, true}) {
        newDrawing();
        type("-XREF\nA\n" + plan + "\n0,0 1 1 0\nBINDTYPE " + std::to_string(isMerged) + "\n");
        said();
        type("-XREF\nB\nplan\n");
        EXPECT_EQ(hasSaid("as where it comes from: text style Standard\n"), isMerged);
        EXPECT_EQ(widthsOfLetters(), isMerged ? "1.0 1.0 " : "0.3 0.3 ");
        close();
    }
}

// Plans that were scaled into another unit keep their linetypes, and LTSCALE makes up for that.
TEST_F(CarriedStyles, OfDashesAreAsLongInPlansThatWereConverted)
{
    const std::string dashes = "-LINETYPE L DASHED\n\n\n-LAYER M WALL\nL DASHED\nWALL\n\nLINE 0,0 480,0 \n",
                      inches = "INSUNITS 1\nMEASUREMENT 0\nLTSCALE 48\n",
                      metric = "INSUNITS 4\nMEASUREMENT 1\nLTSCALE 50\n",
                      nowMetric = inches + dashes + "INSUNITS 4\nSCALE ALL \n0,0 25.4\nLTSCALE 1219.2\n",
                      nowInches = metric + dashes + "INSUNITS 1\nLTSCALE 2\n",
                      ownLinetypes = metric + dashes + "MEASUREMENT 0\n",
                      tooShort = "INSUNITS 4\nMEASUREMENT 0\nLTSCALE 50\n" + dashes,
                      metricSheets = "INSUNITS 4\nMEASUREMENT 1\n",
                      sitePlan = "INSUNITS 4\nMEASUREMENT 1\nLTSCALE 1250\n";
    const struct {
        std::string plan, host;
        double dash;
    } cases[] = {
        {nowMetric, metric, 12.7},
        {nowMetric, inches, 0.5},
        {nowMetric, nowMetric, 0.5},
        {nowInches, metric, 12.7},
        {nowMetric + "MEASUREMENT 1\n", metric, 12.7},
        {inches + dashes, nowMetric, 0.5},
        {metric + dashes, nowMetric, 0.5},
        {metric + dashes, nowInches, 12.7},
        {ownLinetypes, metric, 12.7},
        {nowMetric, "INSUNITS 4\nMEASUREMENT 1\nLTSCALE 1219.2\n", 0.5}, // set for it before
        {inches + dashes, "INSUNITS 4\n", 12.7},
        {metric + dashes, tooShort, 12.7},
        {inches + dashes, tooShort, 12.7},
        {tooShort, metric, 0.5},
        {"INSUNITS 4\n" + dashes, metric, 0.5}, // nobody has set LTSCALE: as short as there
        // Hosts without dashes: LTSCALE alone tells for which linetypes it is.
        {inches + dashes, "INSUNITS 4\nMEASUREMENT 0\nLTSCALE 1219.2\n", 0.5},
        {metric + dashes, "INSUNITS 4\nMEASUREMENT 1\nLTSCALE 1219.2\n", 0.5},
        {metric + dashes, "INSUNITS 1\nMEASUREMENT 1\nLTSCALE 1.9685\n", 12.7},
        {metric + dashes, "INSUNITS 4\nMEASUREMENT 1\nLTSCALE 1250\n", 12.7},
        {nowMetric, "INSUNITS 6\nMEASUREMENT 1\nLTSCALE 0.5\n", 12.7},
        // 1:1250 is no 1:48, though both numbers are alike.
        {nowMetric, sitePlan, 12.7},
        {nowMetric, sitePlan + dashes, 12.7},
        {sitePlan + dashes, nowMetric, 0.5},
        // Metric sheets of a model in feet, and of one that had dashes in inches before.
        {metricSheets + dashes, "INSUNITS 2\nMEASUREMENT 1\n", 12.7},
        {metricSheets + dashes, "INSUNITS 2\nMEASUREMENT 0\n" + dashes + "MEASUREMENT 1\n", 0.5},
    };
    for (const auto& [plan, host, dash] : cases) {
        const TemporaryFolder folder;
        newDrawing();
        type(plan + "-WBLOCK\n" + folder.path() + "/plan.dwg\n*\n");
        newDrawing();
        type(host + "-XREF\nA\n" + folder.path() +
             "/plan.dwg\n0,0 1 1 0\n(setvar \"USERR1\" (cdr (assoc 49 (entget (tblobjname \"LTYPE\" "
             "\"plan|DASHED\")))))\n");
        EXPECT_NEAR(variable<double>(L"USERR1"), dash, 1e-9) << plan << "in\n" << host;
    }
}

// They come with the numbers of their file, and the user scales them.
TEST_F(CarriedStyles, OfDashesSuitWhatIsScaledAfterDxfin)
{
    const std::string file = m_folder.path() + "/plan.dxf";
    type("INSUNITS 1\nMEASUREMENT 0\nLTSCALE 48\n-LINETYPE L DASHED\n\n\nLINE 0,0 480,0 \nCHPROP L \nLT "
         "DASHED\n\nDXFOUT\n" +
         file + "\n\n");
    for (const bool hasTrueDashes : {false, true}) {
        newDrawing();
        type("INSUNITS 4\nMEASUREMENT 1\nLTSCALE 50\nCIRCLE 0,0 5\n");
        if (hasTrueDashes)
            type("MSLTSCALE 0\nPSLTSCALE 0\n");
        type("DXFIN\n" + file +
             "\nSCALE P \n*0,0 25.4\n(setvar \"USERR1\" (cdr (assoc 49 (entget (tblobjname \"LTYPE\" "
             "\"DASHED\")))))\n");
        EXPECT_NEAR(variable<double>(L"USERR1"), 12.7, 1e-9) << hasTrueDashes;
    }
}

// Letters of 2.5 mm had become 0.2 mm high before they were scaled.
TEST_F(CarriedStyles, OfTablesSuitWhatIsScaledAfterDxfin)
{
    const std::string file = m_folder.path() + "/plan.dxf";
    type("MEASUREMENT 1\nINSUNITS 4\n" + std::string(schedule) + "DXFOUT\n" + file + "\n\n");
    EXPECT_EQ(heightsAndWords(), "2.5:bars ");
    newDrawing();
    type("INSUNITS 1\nCIRCLE 0,0 5\nDXFIN\n" + file + "\n");
    EXPECT_EQ(heightsAndWords(), "2.50:bars ");
}

// Bound blocks have the reference's name before their own.
TEST_F(CarriedStyles, OfDimensionsDrawTheirLineUpToTheTicks)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type("DIMTAD 1\nDIMBLK ArchTick\n(entmake '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (14 60 0 0) (10 0 9 "
         "0)))\n-WBLOCK\n" +
         plan + "\n*\n");
    newDrawing();
    type("-XREF\nA\n" + plan +
         "\n0,0 1 1 0\n-XREF\nB\nplan\nEXPLODE ALL \nEXPLODE ALL \n"
         "(setq e (entnext))\n(while e (if (equal (distance (cdr (assoc 10 (entget e))) (cond ((cdr (assoc "
         "11 (entget e)))) ('(0 0 0)))) 60 1e-6) "
         "(setvar \"USERI1\" 1)) (setq e (entnext e)))\n");
    EXPECT_EQ(variable<int>(L"USERI1"), 1);
}

TEST_F(CarriedStyles, OfFixedHeightMakeNewTextsAsHighAsThoseThatCameWithThem)
{
    const std::string plan = m_folder.path() + "/plan.dwg", placed = plan + "\n0,0 1 1 0\n";
    type("INSUNITS 4\nSTYLE Fixed\n\n50.8\n\n\n\n\n\nTEXT 0,0 0 flume\n\n-WBLOCK\n" + plan + "\n*\n");
    for (const auto& [way, style] :
         {std::pair("-INSERT\n" + placed, "Fixed"),
          {"-INSERT\nFLUME=" + placed, "Fixed"},
          {"BINDTYPE 0\n-XREF\nA\n" + placed + "-XREF\nB\nplan\n", "plan$0$Fixed"},
          {"BINDTYPE 1\n-XREF\nA\n" + placed + "-XREF\nB\nplan\n", "Fixed"},
          {"BINDTYPE 0\n-XREF\nA\n" + placed + "-XBIND\nS\nplan|Fixed\n", "plan$0$Fixed"}}) {
        newDrawing();
        type("INSUNITS 1\n" + way + "TEXTSTYLE " + style +
             "\nTEXT 9,9 0 new\n\n"
             "(setvar \"USERR1\" (cdr (assoc 40 (entget (entlast)))))\n");
        EXPECT_NEAR(variable<double>(L"USERR1"), 2, 1e-9) << way << said();
        close();
    }
}

// They had grown with the letters of the file, though they were no longer part of it.
TEST_F(CarriedStyles, OfSizesInABoundSymbolBelongToTheDrawing)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type(
        "INSUNITS 4\nSTYLE Fixed\n\n50.8\n\n\n\n\n\nDIMTXSTY Fixed\n(entmake '((0 . \"DIMENSION\") (70 . 33) "
        "(10 0 500 0) (13 0 0 0) (14 1000 0 0)))\n-BLOCK SIZED\n0,0 L \n-INSERT SIZED\n0,0 1 1 0\n-WBLOCK\n" +
        plan + "\n*\n");
    newDrawing();
    type("INSUNITS 1\n-XREF\nA\n" + plan + "\n0,0 1 1 0\n-XBIND\nB\nplan|SIZED\n");
    said();
    type("(setq data (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"plan$0$SIZED\"))) '(\"*\")))\n"
         "(cdr (assoc 2 (entget (handent (cdr (assoc 1005 (cdadr (assoc -3 data))))))))\n");
    EXPECT_TRUE(hasSaid("\"plan$0$Fixed 50.8\"")) << said();
}

// They had grown twice on their way to the next drawing.
TEST_F(CarriedStyles, OfSymbolsInAnotherUnitThatAreWrittenToFilesCountInThatUnit)
{
    const std::string inches = m_folder.path() + "/inches.dwg", again = m_folder.path() + "/again.dwg",
                      at = "\n0,0 1 1 0\n";
    type("INSUNITS 1\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(foreach g '((2 . \"Shop\") (140 . 0.25)) (setq s (subst g (assoc (car g) s) s)))\n(entmake s)\n"
         "STYLE Fixed\n\n0.5\n\n\n\n\n\nTEXT 0,0 0 flume\n\n(entmake '((0 . \"DIMENSION\") (3 . \"Shop\") "
         "(70 . 0) (13 0 0 0) (14 10 0 0) (10 0 9 0)))\n-WBLOCK\n" +
         inches + "\n*\n");
    newDrawing();
    type("INSUNITS 4\n-INSERT\n" + inches + at + "-WBLOCK\n" + again + "\ninches\n");
    newDrawing();
    type("INSUNITS 4\n-INSERT\n" + again + at +
         "(setvar \"USERR1\" (cdr (assoc 40 (tblsearch \"STYLE\" \"Fixed\"))))\n"
         "(setvar \"USERR2\" (cdr (assoc 40 (tblsearch \"DIMSTYLE\" \"Shop\"))))\n");
    EXPECT_NEAR(variable<double>(L"USERR1"), 12.7, 1e-9);
    EXPECT_NEAR(variable<double>(L"USERR2"), 25.4, 1e-9);
    newDrawing();
    const std::string own = m_folder.path() + "/own.dwg";
    type("INSUNITS 0\nINSUNITSDEFSOURCE 1\nINSUNITSDEFTARGET 4\nSTYLE Own\n\n3.5\n\n\n\n\n\nTEXT 0,0 0 "
         "own\n\n-BLOCK\nOWN\n0,0\nL\n\n"
         "-WBLOCK\n" +
         own + "\nOWN\nINSUNITSDEFSOURCE 0\nINSUNITSDEFTARGET 0\n");
    type("OPEN\n" + own + "\n(setvar \"USERR1\" (cdr (assoc 40 (tblsearch \"STYLE\" \"Own\"))))\n");
    EXPECT_NEAR(variable<double>(L"USERR1"), 3.5, 1e-9) << "nobody has said in which unit it was";
}

// Ten inches, and what is drawn beside them in millimeters.
TEST_F(CarriedStyles, OfDimensionsMakeNewOnesAsLargeAsThoseThatCameWithThem)
{
    const std::string plan = m_folder.path() + "/plan.dwg", placed = plan + "\n0,0 1 1 0\n",
                      attached = "-XREF\nA\n" + placed;
    const auto drawn = [](const std::string& style, const std::string& length) {
        return "(entmake '((0 . \"DIMENSION\") (3 . \"" + style + "\") (70 . 0) (13 0 0 0) (14 " + length +
               " 0 0) (10 0 9 0)))\n";
    };
    type("INSUNITS 1\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(foreach g '((2 . \"Shop\") (140 . 0.25) (45 . 0.5)) (setq s (subst g (assoc (car g) s) s)))\n"
         "(entmake s)\n" +
         drawn("Shop", "10.1") + "-WBLOCK\n" + plan + "\n*\nCOPYBASE 0,0 ALL \n");
    for (const auto& [way, style] :
         {std::pair("-INSERT\n" + placed, "Shop"),
          {"-INSERT\n*" + plan + "\n0,0 1 0\n", "Shop"},
          {"PASTECLIP 0,0\n", "Shop"},
          {"BINDTYPE 0\n" + attached + "-XREF\nB\nplan\n", "plan$0$Shop"},
          {"BINDTYPE 1\n" + attached + "-XREF\nB\nplan\n", "Shop"},
          {"BINDTYPE 0\n" + attached + "-XBIND\nD\nplan|Shop\n-XREF\nB\nplan\n", "plan$0$Shop"}}) {
        newDrawing();
        type("INSUNITS 4\n" + way + drawn(style, "256"));
        EXPECT_EQ(heightsAndWords(), "6.35:254.0000 6.35:254.0000 ") << way;
        said();
        type("-INSERT\nagain=" + placed);
        EXPECT_FALSE(hasSaid("not as where it comes from")) << way << ": the same style, brought here";
        close();
    }
    const std::string back = m_folder.path() + "/back.dwg";
    newDrawing();
    type("INSUNITS 4\n-INSERT\n" + placed + "-WBLOCK\n" + back + "\n*\n");
    newDrawing();
    type("INSUNITS 1\n-INSERT\n" + placed);
    said();
    type("-INSERT\n" + back + "\n0,0 1 1 0\n");
    EXPECT_FALSE(hasSaid("not as where it comes from")) << "there and back";
}

// A style for whole millimeters in meters, and back at home.
TEST_F(CarriedStyles, OfDimensionsTellNewLengthsAsExactlyAsThoseThatCameWithThem)
{
    const std::string plan = m_folder.path() + "/plan.dwg", placed = plan + "\n0,0 1 1 0\n",
                      attached = "BINDTYPE 0\n-XREF\nA\n" + placed;
    const auto drawn = [](const std::string& style, const std::string& length) {
        return "(entmake '((0 . \"DIMENSION\") (3 . \"" + style + "\") (70 . 0) (13 0 0 0) (14 " + length +
               " 0 0) (10 0 9 0)))\n";
    };
    type("INSUNITS 4\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(foreach g '((2 . \"Shop\") (271 . 0)) (setq s (subst g (assoc (car g) s) s)))\n(entmake s)\n" +
         drawn("Shop", "510") + "-WBLOCK\n" + plan + "\n*\nCOPYBASE 0,0 ALL \n");
    for (const auto& [way, style] : {std::pair("-INSERT\n" + placed, "Shop"),
                                     {"-INSERT\n*" + plan + "\n0,0 1 0\n", "Shop"},
                                     {"PASTECLIP 0,0\n", "Shop"},
                                     {attached + "-XREF\nB\nplan\n", "plan$0$Shop"},
                                     {attached + "-XBIND\nD\nplan|Shop\n-XREF\nB\nplan\n", "plan$0$Shop"}}) {
        const TemporaryFolder folder;
        const std::string back = folder.path() + "/back.dwg";
        newDrawing();
        type("INSUNITS 6\n" + way + drawn(style, "0.51") + "-WBLOCK\n" + back + "\n*\nSCALE ALL \n0,0 0.5\n");
        EXPECT_EQ(lengths(), "0.255 0.255 ") << way;
        close();
        newDrawing();
        type("INSUNITS 4\n-INSERT\n*" + back + "\n0,0 1 0\n" + drawn(style, "510"));
        EXPECT_EQ(lengths(), "510 510 510 ") << way;
        said();
        type("-INSERT\nagain=" + placed);
        EXPECT_FALSE(hasSaid("not as where it comes from")) << way;
        close();
    }
}

// Their blocks go on counting in millimeters.
TEST_F(CarriedStyles, OfDimensionsKeepTheNumbersInBlocks)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type("INSUNITS 4\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(foreach g '((2 . \"Shop\") (271 . 2)) (setq s (subst g (assoc (car g) s) s)))\n(entmake s)\n"
         "(foreach x '(500.0 510.004) (entmake (list '(0 . \"DIMENSION\") '(3 . \"Shop\") '(70 . 0) "
         "'(13 0 0 0) (list 14 x 0 0) '(10 0 9 0))))\n-WBLOCK\n" +
         plan + "\n*\n");
    newDrawing();
    type("INSUNITS 6\n-INSERT\n" + plan + "\n0,0 1 1 0\n-INSERT\nagain=" + plan + "\n0,0 1 1 0\n");
    for (const ZrDbObjectId id : zr::entitiesOf(database()->modelSpaceId())) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        ASSERT_TRUE(reference);
        EXPECT_EQ(shownIn(reference->blockTableRecord()), "500.00 510.00 ");
    }
    EXPECT_EQ(lengths(), "0.50 0.51 0.50 0.51 ") << "exploded, with their zeros";
    newDrawing();
    type("INSUNITS 4\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
         "(foreach g '((2 . \"Shop\") (271 . 0)) (setq s (subst g (assoc (car g) s) s)))\n(entmake s)\n"
         "(entmake '((0 . \"DIMENSION\") (3 . \"Shop\") (70 . 0) (13 0 0 0) (14 510 0 0) (10 0 9 0)))\n"
         "-WBLOCK\n" +
         plan + "2.dwg\n*\n");
    newDrawing();
    type("INSUNITS 1\n-INSERT\n" + plan + "2.dwg\n0,0 1 1 0\n");
    EXPECT_EQ(lengths(), "20.08 ") << "exploded, with no more decimals than it needs";
}

// A foot that comes twice, and then a new one.
TEST_F(CarriedStyles, OfDimensionsTellTrueLengthsInNewOnes)
{
    const auto drawn = [](const char* unit) {
        return std::string(
                   "(entmake '((0 . \"DIMENSION\") (3 . \"Shop\") (70 . 0) (13 0 0 0) (10 0 9 0) (14 ") +
               (*unit == '1' ? "12" : "304.8") + " 0 0)))\n";
    };
    const struct {
        const char *there, *here, *look, *told;
    } cases[] = {
        {"1", "4", "(277 . 4)", "304.8 304.8 1' "},
        {"4", "1", "(277 . 4) (144 . 0.03937007874015748)", "1' 1' 1' "},
        {"4", "1", "(3 . \"<>mm\")", "12\" 12\" 12\" "},
        {"4", "1", "(3 . \"<>cm\") (144 . 0.1)", "30.48cm 30.48cm 30.48cm "},
        {"1", "4", "(170 . 1) (143 . 25.4)", "304.8 [12] 304.8 [12] 304.8 [12] "},
        {"4", "1", "(170 . 1) (143 . 0.03937007874015748) (273 . 4)", "12 [304.8] 12 [304.8] 12 [1'] "},
    };
    for (const auto& [there, here, look, told] : cases) {
        const TemporaryFolder folder;
        const std::string plan = folder.path() + "/plan.dwg";
        newDrawing();
        type("INSUNITS " + std::string(there) +
             "\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(foreach g '((2 . \"Shop\") (78 . "
             "8) "
             "(285 . 8) " +
             look +
             ") (setq s (if (assoc (car g) s) (subst g (assoc (car g) s) s) (append s (list g)))))\n"
             "(entmake s)\n" +
             drawn(there) + "-WBLOCK\n" + plan + "\n*\n");
        newDrawing();
        type("INSUNITS " + std::string(here) + "\nDIMZIN 8\n-INSERT\n*" + plan + "\n0,0 1 0\n-INSERT\n*" +
             plan + "\n0,0 1 0\n" + drawn(here));
        EXPECT_EQ(shownIn(database()->modelSpaceId()), told) << look;
        close();
        close();
    }
}

// Centimeters in a plan in meters, and what else new ones tell there. Symbols keep their numbers on each way.
TEST_F(CarriedStyles, OfDimensionsTellTheirOwnUnitAgainAtHome)
{
    const struct {
        const char *there, *here, *look, *length, *lengthHere, *told, *toldHere;
    } cases[] = {
        {"6", "4", "(271 . 1) (78 . 8) (144 . 100.0)", "3.655", "3655", "365.5 ", "3655 3655 "},
        {"4", "6", "(271 . 3) (78 . 8) (144 . 0.001) (3 . \"<> m\")", "3048", "3.048", "3.048 m ",
         "3.048 m 3.048 m "},
        {"1", "6", "(271 . 1) (78 . 8) (144 . 25.4)", "24", "0.6096", "609.6 ", "0.6096 0.6096 "},
        {"4", "1", "(271 . 2) (78 . 8) (144 . 0.001) (170 . 1) (143 . 3.280839895) (285 . 8)", "3048", "120",
         "3.05 [10] ", "120 [10] 120 [10] "},
        {"4", "6", "(271 . 1) (78 . 8) (144 . 0.1)", "365", "0.365", "36.5 ", "0.365 0.365 "},
        {"4", "1", "(277 . 4) (78 . 8) (144 . 0.03937007874015748)", "304.8", "12", "1' ", "1' 1' "},
        {"1", "2", "(277 . 5) (271 . 4) (78 . 8)", "9", "0.75", "9 ",
         "0.7500 0.75 "}, // 10 1/8 would be 7/8, too
        {"4", "6", "(271 . 0) (78 . 0)", "510", "0.51", "510 ", "0.51 0.51 "},
        {"6", "4", "(271 . 2) (78 . 0)", "1.5", "1500", "1.50 ", "1500.00 1500.00 "},
    };
    for (const auto& [there, here, look, length, lengthHere, told, toldHere] : cases) {
        const auto drawn = [](const char* size) {
            return "(entmake '((0 . \"DIMENSION\") (3 . \"Shop\") (70 . 0) (13 0 0 0) (10 0 9 0) (14 " +
                   std::string(size) + " 0 0)))\n";
        };
        const TemporaryFolder folder;
        const std::string plan = folder.path() + "/plan.dwg", back = folder.path() + "/back.dwg";
        newDrawing();
        type("INSUNITS " + std::string(there) +
             "\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(foreach g '((2 . \"Shop\") " +
             look +
             ") (setq s (if (assoc (car g) s) (subst g (assoc (car g) s) s) (append s (list g)))))\n"
             "(entmake s)\n" +
             drawn(length) + "-WBLOCK\n" + plan + "\n*\n");
        newDrawing();
        type("INSUNITS " + std::string(here) + "\n-INSERT\n*" + plan + "\n0,0 1 0\n" + drawn(lengthHere) +
             "-WBLOCK\n" + back + "\n*\n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), toldHere) << look;
        newDrawing();
        type("INSUNITS " + std::string(there) + "\n-INSERT\n" + back + "\n0,0 1 1 0\n" + drawn(length));
        EXPECT_EQ(shownIn(database()->modelSpaceId()), told) << look;
        ZrDbObjectPointer<ZrDbBlockReference> symbol(zr::entitiesOf(database()->modelSpaceId()).first());
        ASSERT_TRUE(symbol);
        EXPECT_EQ(shownIn(symbol->blockTableRecord()), toldHere) << look;
        symbol.close(); // its drawing may go before the end of the block
        newDrawing();
        type("INSUNITS " + std::string(there) + "\n-INSERT\n*" + back + "\n0,0 1 0\n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), std::string(told) + told) << look;
        for (int i = 0; i < 4; ++i)
            close();
    }
}

TEST_F(CarriedStyles, OfDimensionsWithOwnUnitsLetTheseComeHome)
{
    const struct {
        const char *there, *here, *look, *length, *told, *toldHere;
    } cases[] = {
        {"1", "4", "DIMLFAC 25.4\n", "24", "609.6 ", "609.6 "},
        {"6", "4", "DIMLFAC 100\n", "3.655", "365.5 ", "3655 "},
        {"1", "4", "DIMLUNIT 4\n", "24", "2' ", "609.6 "},
        {"4", "1", "DIMLFAC 0.001\nDIMTOL 1\nDIMTP 0.1\nDIMTM 0.1\nDIMTDEC 1\n", "3048", "3.048\u00B10.1 ",
         "120\u00B13.9 "},
    };
    for (const auto& [there, here, look, length, told, toldHere] : cases) {
        const TemporaryFolder folder;
        const std::string plan = folder.path() + "/plan.dwg", back = folder.path() + "/back.dwg";
        newDrawing();
        type("INSUNITS " + std::string(there) + "\nDIMZIN 8\n" + look +
             "(entmake '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (10 0 9 0) (14 " + length +
             " 0 0)))\n-WBLOCK\n" + plan + "\n*\n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), told) << look;
        newDrawing();
        type("INSUNITS " + std::string(here) + "\nDIMZIN 8\n-INSERT\n*" + plan + "\n0,0 1 0\n-WBLOCK\n" +
             back + "\n*\n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), toldHere) << look;
        newDrawing();
        type("INSUNITS " + std::string(there) + "\nDIMZIN 8\n-INSERT\n" + back + "\n0,0 1 1 0\nEXPLODE L \n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), told) << look;
        for (int i = 0; i < 3; ++i)
            close();
    }
}

// Those there and here have one name, and tell other units. 144 inches had come back as 14.4.
TEST_F(CarriedStyles, OfDimensionsMayTellAnotherUnitWhereTheseWereInBetween)
{
    const auto style = [](const std::string& look) {
        return "(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(foreach g '((2 . \"Shop\") " +
               look +
               ") (setq s (if (assoc (car g) s) (subst g (assoc (car g) s) s) (append s (list g)))))\n"
               "(entmake s)\n";
    };
    const struct {
        const char *there, *here, *look, *lookHere, *drawn, *told, *toldHere;
    } cases[] = {
        {"1", "4", "(271 . 3) (78 . 8)", "(271 . 1) (144 . 0.1)", "(14 144 0 0)", "144 ", "365.76 "},
        {"1", "4", "(277 . 4)", "(271 . 1) (144 . 0.1)", "(14 144 0 0) (1 . \"<> typ.\")", "12' typ. ",
         "365.8 typ. "},
        {"4", "6", "(277 . 4) (144 . 0.03937007874015748)", "(271 . 4)", "(14 3657.6 0 0)", "12' ",
         "3.6576 "},
    };
    for (const auto& [there, here, look, lookHere, drawn, told, toldHere] : cases) {
        newDrawing();
        type("INSUNITS " + std::string(there) + "\n" + style(look) +
             "(entmake '((0 . \"DIMENSION\") (3 . \"Shop\") (70 . 0) (13 0 0 0) (10 0 9 0) " + drawn +
             "))\nCOPYBASE 0,0 ALL \n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), told) << look;
        newDrawing();
        type("INSUNITS " + std::string(here) + "\n" + style(lookHere) + "PASTECLIP 0,0\nCOPYBASE 0,0 ALL \n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), toldHere) << look;
        close();
        type("ERASE ALL \nPASTECLIP 0,0\n");
        EXPECT_EQ(shownIn(database()->modelSpaceId()), told) << look;
        close();
    }
}

// A tenth of a millimeter had become a tenth of an inch.
TEST_F(CarriedStyles, OfDimensionsOnSheetsKeepTheirTolerancesOnPaperInAnotherUnit)
{
    const struct {
        const char *there, *here, *told;
    } cases[] = {{"INSUNITS 4\nMEASUREMENT 1\n", "INSUNITS 1\nMEASUREMENT 0\n", "2.0000\u00B10.010\n"},
                 {"INSUNITS 1\nMEASUREMENT 0\n", "INSUNITS 4\nMEASUREMENT 1\n", "1290,32\u00B16,452\n"}};
    for (const auto& [there, here, told] : cases) {
        newDrawing();
        type(there +
             std::string("-LAYOUT S Layout1\nERASE ALL\n\nDIMZIN 8\nDIMTZIN 8\nDIMTOL 1\nDIMTP 0.254\n"
                         "DIMTM 0.254\nDIMTDEC 3\n"
                         "(entmake '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (10 0 9 0) (14 50.8 0 0)))\n"
                         "COPYBASE 0,0 ALL\n\n"));
        newDrawing();
        type(here + std::string("-LAYOUT S Layout1\nERASE ALL\n\nPASTECLIP 0,0\nLIST ALL\n\n"));
        const std::string said = this->said();
        EXPECT_NE(said.find("Text: " + std::string(told)), said.npos) << said;
        close();
        close();
    }
}

// 100 times a length would be centimeters in a plan in meters. Drawn at home, and there.
TEST_F(CarriedStyles, OfDetailsTellTrueLengthsOnceTheirSymbolsComeHome)
{
    const auto drawn = [](const char* size) {
        return "(entmake '((0 . \"DIMENSION\") (3 . \"Site\") (70 . 0) (13 0 0 0) (10 0 9 0) (14 " +
               std::string(size) + " 0 0)))\n";
    };
    const std::string plan = m_folder.path() + "/plan.dwg", back = m_folder.path() + "/back.dwg";
    type(
        "INSUNITS 4\n(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n"
        "(foreach g '((2 . \"Site\") (271 . 0) (144 . 100.0))\n"
        " (setq s (if (assoc (car g) s) (subst g (assoc (car g) s) s) (append s (list g)))))\n(entmake s)\n" +
        drawn("365") + "-WBLOCK\n" + plan + "\n*\n");
    newDrawing();
    type("INSUNITS 6\n-INSERT\n" + plan + "\n0,0 1 1 0\nEXPLODE L \n" + drawn("0.365") + "-WBLOCK\n" + back +
         "\n*\n");
    newDrawing();
    type("INSUNITS 4\n-INSERT\n" + back + "\n0,0 1 1 0\nEXPLODE L \n");
    EXPECT_EQ(shownIn(database()->modelSpaceId()), "36500 36500 ");
}

TEST_F(CarriedStyles, OfTablesAndNotesMakeNewOnesAsLargeAsThoseThatCameWithThem)
{
    const std::string plan = m_folder.path() + "/plan.dwg", placed = plan + "\n0,0 1 1 0\n",
                      attached = "-XREF\nA\n" + placed;
    const auto drawn = [](const std::string& style) {
        return schedule + ("OPTCHPROP L \nTA\n" + style) + "\n\n" + note + "OPTCHPROP L \nM\n" + style +
               "\n\n";
    };
    inCommand([this] {
        ZrDbObjectId id;
        const ZrDbObjectPointer<ZrDbDictionary> ofTables(database()->tableStyleDictionaryId(),
                                                         ZrDb::kForWrite),
            ofNotes(database()->mLeaderStyleDictionaryId(), ZrDb::kForWrite);
        auto* const table = new ZrDbTableStyle;
        auto* const note = new ZrDbMLeaderStyle;
        ofTables->setAt(L"Shop", table, id);
        ofNotes->setAt(L"Shop", note, id);
        table->close();
        note->close();
    });
    type("INSUNITS 1\n" + drawn("Shop") + "-BLOCK\nLIST\n0,0 ALL \n-INSERT\nLIST\n0,0 1 1 0\n-WBLOCK\n" +
         plan + "\n*\nEXPLODE ALL \nCOPYBASE 0,0 ALL \n");
    const std::string drawnHere = drawn("Shop");
    for (const std::string& way :
         {"-INSERT\n" + placed, "-INSERT\n*" + plan + "\n0,0 1 0\n", std::string("PASTECLIP 0,0\n"),
          attached + "-XREF\nB\nplan\n",
          attached + "-XBIND\nB\nplan|LIST\n-XREF\nD\nplan\n-INSERT\nplan$0$LIST\n0,0 1 1 0\n"}) {
        newDrawing();
        type("INSUNITS 4\n" + way + drawnHere);
        EXPECT_EQ(heightsAndWords(), "5.08:bars 4.57:note 5.08:bars 4.57:note ") << way;
        said();
        type("-INSERT\nagain=" + placed);
        EXPECT_FALSE(hasSaid("not as where it comes from")) << way << ": the same style, brought here";
        close();
    }
}

TEST_F(CarriedStyles, OfSingleBlocksKeepTheirLettersWithoutTheReference)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type(narrow + std::string(schedule) + "-BLOCK\nList\n0,0 L \n-INSERT\nList\n0,0 1 1 0\n-WBLOCK\n" + plan +
         "\n*\n");
    newDrawing();
    type("BINDTYPE 0\n-XREF\nA\n" + plan + "\n0,0 1 1 0\n-XBIND\nB\nplan|List\n-XREF\nD\nplan\n");
    type("-INSERT\nplan$0$List\n0,0 1 1 0\n");
    EXPECT_EQ(widthsOfLetters(), "0.3 ");
}

TEST_F(CarriedStyles, OfMultilinesAreCalledAsTheyAreKept)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type("MLINE 0,0 5,0 \n(setq s (entget (cdr (assoc 340 (entget (entlast))))))\n"
         "(entmod (subst '(49 . 2.0) '(49 . 0.5) s))\n-WBLOCK\n" +
         plan + "\n*\n");
    newDrawing();
    type("MLINE 0,9 5,9 \nBINDTYPE 0\n-XREF\nA\n" + plan + "\n0,0 1 1 0\n-XREF\nB\nplan\nEXPLODE L \n");
    type("(setq s (cdr (assoc 340 (entget (entlast)))))\n(setvar \"USERS1\" (cdr (assoc 2 (entget s))))\n");
    EXPECT_EQ(variable<std::string>(L"USERS1"), "plan$0$Standard");
}

// As older programs made them.
TEST_F(CarriedStyles, OfNotesThatNameNoTextStyleKeepTheirLetters)
{
    type(narrow + std::string(note));
    inCommand([this] {
        const ZrDbObjectPointer<ZrDbMLeader> old(zr::entitiesOf(database()->modelSpaceId()).last(),
                                                 ZrDb::kForWrite);
        old->setTextStyleId({});
    });
    type(renamed + std::string(wide));
    EXPECT_EQ(widthsOfLetters(), "0.3 ");
}

TEST_F(CarriedStyles, AreToldWhereWhatTheyReferToLooksOtherwise)
{
    const std::string line = "LINE 0,0 9,0 \n", all = std::string(schedule) + note + dimension;
    const struct {
        std::string there, here, told;
    } cases[] = {
        {zigzag("DASHED") + onLayer + line, zigzag("DASHED") + onLayer, ""},
        {zigzag("DASHED") + onLayer + line, zigzag("DOTTED") + onLayer, "linetype ZIG"},
        {zigzag("DASHED") + onLayer + "CELTYPE Continuous\n" + line, zigzag("DOTTED") + onLayer, ""},
        {zigzag("DASHED") + onLayer + line, "-LINETYPE L DASHED\nzorv.lin\n\n-LAYER M W\nL DASHED\nW\n\n",
         ""},
        {all, "", ""},
        {all, narrow, "text style Standard"},
        {all, renamed, ""},
    };
    for (const auto& each : cases) {
        newDrawing();
        type(each.there + "COPYBASE 0,0 ALL \n");
        newDrawing();
        type(each.here);
        said();
        type("PASTECLIP 0,0\n");
        const std::string answer = said();
        EXPECT_EQ(answer.find("not as where it comes from") == std::string::npos, each.told.empty())
            << answer;
        EXPECT_NE(answer.find(each.told + "\n"), std::string::npos) << answer;
        close();
        close();
    }
}

TEST_F(CarriedStyles, AreToldWhereOnlyWhatTheyReferToIsMerged)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type(zigzag("DASHED") + onLayer + "LINE 0,0 9,0 \n-WBLOCK\n" + plan + "\n*\n");
    newDrawing();
    type(zigzag("DOTTED") + "BINDTYPE 1\n-XREF\nA\n" + plan + "\n0,0 1 1 0\n");
    said();
    type("-XREF\nB\nplan\n");
    EXPECT_TRUE(hasSaid("not as where it comes from: linetype ZIG\n"));
}

// Files that strangers sent: they open in part or not at all, and nothing worse.
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/temporary_folder.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <optional>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "files/crash_save.h"
#include "host/application.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "pal/queue.h"
#include "pal/Seat.h"
#include "runtime/utf8.h"

namespace fs = std::filesystem;

namespace
{

// Opens drawings and exchange files that carry links, broken references, huge counts or far
// coordinates, and checks that the program stays usable. Most tests put their input into the
// fixture's temporary folder, type the commands that read it, and look at the lines or files that
// come of it. Endless drawing and unsaved work are tested by hooks instead, an event source and a
// reactor, which are taken out again before their objects die.
class ForeignFiles : public Drafting
{
protected:
    std::string pathOf(const char* name) const { return m_folder / name; }
    // A file that can't be opened gives an empty string, so a search in it fails like one in a
    // file with other content.
    std::string contents(const char* name) const
    {
        std::ifstream file(pathOf(name));
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // Groups in one line each, as "0 LINE 10 5".
    void writeExchange(const char* name, std::string groups) const
    {
        // Each blank ends a line, so no value may hold one: a name of two words would shift every
        // pair behind it.
        std::ranges::replace(groups, ' ', '\n');
        std::ofstream(pathOf(name)) << groups << "\n0\nEOF\n";
    }

private:
    const TemporaryFolder m_folder;
};

std::string repeated(int count, const std::function<std::string(int)>& make)
{
    std::string all;
    for (int i = 0; i < count; ++i)
        all += make(i);
    return all;
}

// A square of 10 units with one family of lines.
std::string hatch(const std::string& base, const std::string& offset, const std::string& dashes)
{
    // The lines run along x, 1 apart in y. The base goes into group 44, its y: at 1e17
    // neighbouring doubles are 16 apart, so steps of 1 vanish in rounding. The offset goes into 45
    // and shifts each next line along itself: with 1e15 and a dash and gap of 0.5 each, a walk
    // from the start of such a line to the square would take 1e15 repeats. The dashes begin with
    // their count.
    return "0 SECTION 2 ENTITIES 0 HATCH 10 0 20 0 30 0 2 X 70 0 71 0 91 1 92 1 93 4 "
           "72 1 10 0 20 0 11 10 21 0 72 1 10 10 20 0 11 10 21 10 72 1 10 10 20 10 11 0 21 10 "
           "72 1 10 0 20 10 11 0 21 0 97 0 75 0 76 1 52 0 41 1 77 0 78 1 53 0 43 0 44 " +
           base + " 45 " + offset + " 46 1 79 " + dashes + " 98 0 0 ENDSEC";
}

} // namespace

TEST_F(ForeignFiles, ReachNoOtherFileByLinksThatCameAlong)
{
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("plan") + "\n");
    close();
    newDrawing();
    std::ofstream(pathOf("notes")) << "dear";
    // These are names that the program itself writes beside "plan" when it locks, exports or
    // reports. The target is relative, so each link leads to "notes" in the same folder, and a
    // write through one of them would change "dear".
    for (const char* name :
         {"plan.DWL", "plan.DWL2", "plan.dxf-new", "plan.dxf-new-new", "plan.adt", "plan.xlg"})
        fs::create_symlink("notes", pathOf(name));
    type("OPEN " + pathOf("plan") + "\n");
    set(L"AUDITCTL", 1);
    set(L"XREFCTL", 1);
    type("AUDIT\nN\nDXFOUT\n\n\n-XREF\nR\n*\n");
    set(L"AUDITCTL", 0);
    set(L"XREFCTL", 0);
    EXPECT_EQ(contents("notes"), "dear");
    EXPECT_NE(contents("plan.dxf").find("LINE"), std::string::npos);
    EXPECT_FALSE(fs::is_symlink(pathOf("plan.dxf")));
}

// It lies at their place, from which the drawing came.
TEST_F(ForeignFiles, FindTheirPicturesAgainWhereThisProgramHasNone)
{
    // The path hangs at the end of a chain of handles: C lists the image dictionary D, D lists
    // "logo" as E, and E holds the path.
    writeExchange("plan.dxf", "0 SECTION 2 HEADER 9 $XXVER 1 XX1024 9 $HANDSEED 5 1000 0 ENDSEC 0 SECTION 2 "
                              "OBJECTS 0 DICTIONARY 5 C 100 XxDictionary 3 XX_IMAGE_DICT 350 D "
                              "0 DICTIONARY 5 D 330 C 100 XxDictionary 3 logo 350 E "
                              "0 IMAGEDEF 5 E 330 D 100 XxDbRasterImageDef 1 ..\\pics\\logo.png 0 ENDSEC");
    fs::create_directory(pathOf("sent"));
    type("OPEN " + pathOf("plan.dxf") + "\n");
    type("DXFOUT\n" + pathOf("sent/plan.dxf") + "\n\n");
    EXPECT_NE(contents("sent/plan.dxf").find("\n..\\pics\\logo.png\n"), std::string::npos);
}

TEST_F(ForeignFiles, OpenWhateverTheyHold)
{
    // Negative, since 0 is a proper result: a hatch alone opens as a drawing without lines.
    constexpr int refused = -1;
    const std::string line = "0 LINE 8 0 10 0 20 0 11 1 21 1";
    const struct {
        const char* what;
        std::string groups;
        int lines;
    } cases[] = {
        {"an owner that is a block's",
         "0 SECTION 2 BLOCKS 0 BLOCK 2 B 0 LINE 330 E 0 ENDBLK 0 ENDSEC "
         "0 SECTION 2 ENTITIES 0 LINE 330 E 10 0 20 0 11 1 21 1 0 ENDSEC",
         1},
        {"a table among the dictionaries",
         "0 SECTION 2 TABLES 0 TABLE 2 BLOCK_RECORD 5 1 0 ENDTAB 0 ENDSEC "
         "0 SECTION 2 OBJECTS 0 DICTIONARY 3 PlotSettings 350 1 0 ENDSEC 0 SECTION 2 ENTITIES " +
             line + " 0 ENDSEC",
         1},
        {"a watcher that is gone",
         "0 SECTION 2 ENTITIES 0 LINE 5 50 102 {ZORV_REACTORS 330 51 102 } 10 0 20 0 11 1 21 1 0 ENDSEC", 1},
        {"a hatch whose outline is gone",
         "0 SECTION 2 ENTITIES " + line +
             " 0 HATCH 10 0 20 0 30 0 2 SOLID 70 1 71 1 91 1 92 7 72 0 73 1 93 3 10 0 20 0 10 9 20 0 "
             "10 0 20 9 97 1 330 51 75 0 76 1 98 0 0 ENDSEC",
         1},
        {"ends that are tied to a dimension that is gone",
         "0 SECTION 2 ENTITIES 0 LINE 5 50 102 {ZORV_REACTORS 330 52 102 } 10 0 20 0 11 1 21 1 0 ENDSEC "
         "0 SECTION 2 OBJECTS 0 DIMASSOC 5 52 100 ZrDbDimAssoc 330 51 90 3 "
         "1 ZrDbOsnapPointRef 72 1 331 50 73 0 91 0 40 0 1 ZrDbOsnapPointRef 72 1 331 50 73 0 91 0 40 1 "
         "0 ENDSEC",
         1},
        {"more layers than have room",
         "0 SECTION 2 TABLES 0 TABLE 2 LAYER" +
             repeated(33000, [](int i) { return " 0 LAYER 2 L" + std::to_string(i); }) + " 0 ENDTAB 0 ENDSEC",
         refused},
        {"pattern lines from far away", hatch("1e17", "0", "0"), 0},
        {"pattern lines that start far away", hatch("0", "1e15", "2 49 0.5 49 -0.5"), 0},
    };
    for (const auto& [what, groups, lines] : cases) {
        writeExchange("sent.dxf", groups);
        const int documents = documentCount();
        type("OPEN " + pathOf("sent.dxf") + "\n");
        EXPECT_EQ(documentCount(), lines == refused ? documents : documents + 1) << what;
        // Without a new document the drawing in front is the test's own, and close() below would
        // take that one.
        if (documentCount() == documents)
            continue;
        type("ZOOM E\nAUDIT Y\n");
        EXPECT_EQ(static_cast<int>(linesOf(database()).size()), lines) << what;
        // Nothing is compared here: moving and exploding make the program work through whatever
        // the audit has left.
        type("MOVE ALL\n\n0,0 1,1\nEXPLODE ALL\n\n");
        close();
    }
}

// Few bytes can ask for more than anybody waits for.
TEST_F(ForeignFiles, AreDrawnUntilTheUserHasEnough)
{
    type("LINE 0,0 1,1 \n-BLOCK dot\n0,0 ALL\n\n");
    struct Impatient : zr::EventSource {
        Impatient()
        {
            zr::Seat::get().useRealClock();
            zr::setEventSource(this);
        }
        ~Impatient()
        {
            zr::setEventSource(nullptr);
            zr::Seat::get().holdClock();
        }
        void read() override { zr::Seat::get().typeKey(zr::Key::Escape); }
        void wait(int) override {}
        void wake() override {}
    };
    said();
    // 32767 rows by 32767 columns are 1,073,676,289 copies. The last distance stays unanswered, so
    // drawing can't begin before the Escapes are ready.
    type("MINSERT dot\n0,0 1 1 0 32767 32767 1 ");
    // It lives outside the callback because it must last through the drawing, and it is reset
    // before the next commands, which its Escapes would break off too.
    std::optional<Impatient> user;
    host().driver().then([&] {
        zr::Seat::get().typeCharacter(L'1');
        zr::Seat::get().typeCharacter(L'\n');
        user.emplace(); // what he types comes behind the answer
    });
    type("");
    const std::string told = said();
    EXPECT_NE(told.find("interrupted"), told.npos) << told;
    user.reset();
    type("ERASE ALL\n\nLINE 0,0 5,5 \n");
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {5, 5}}}));
}

// A reader that crashes has no current drawing yet.
TEST_F(ForeignFiles, LoseNoUnsavedWorkElsewhere)
{
    struct Crash : ZrEditorReactor {
        void beginDwgOpen(const wchar_t*) override
        {
            // The pointer is cleared just for the call and put back, because this crash returns
            // and the opening goes on behind it.
            ZrDbDatabase* const current = curDwg;
            curDwg = nullptr;
            zorv_crash(false);
            curDwg = current;
        }
    } crash;
    type("LINE 0,0 1,0 \nSAVEAS\n\n" + pathOf("other") + "\n");
    close();
    newDrawing();
    type("LINE 0,0 2,0 \nSAVEAS\n\n" + pathOf("plan") + "\nLINE 0,0 3,0 \n");
    ZrEditorImp::zrEditorObj()->addReactor(&crash);
    type("OPEN " + pathOf("other") + "\n");
    ZrEditorImp::zrEditorObj()->removeReactor(&crash);
    ZrDbDatabase saved(false, true);
    ASSERT_EQ(saved.readDwgFile(zr::fromUtf8(pathOf("plan_recover.dwg"))), Zorv::eOk);
    // One line was saved in "plan" and one was not; the rescued file has both.
    EXPECT_EQ(linesOf(&saved).size(), 2U);
}

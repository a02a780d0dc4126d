// Styles that come with what has them.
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
// A table of one cell and, below, a note. Neither names a text style, so their letters depend on
// the styles of the drawing that makes them.
constexpr const char* schedule =
    "(entmake '((0 . \"TABLE\") (10 1 7 0) (91 . 1) (92 . 1) (280 . 1) (281 . 1) (141 . 1.0) (142 . 9.0) "
    "(171 . 1) (1 . \"bars\")))\n";
constexpr const char* note =
    "(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (290 . 1) (304 . \"note\") (12 7 5 0) "
    "(301 . \"}\")))\n";
// Standard becomes 0.3 wide here, and Wide below is 2.0 and current once made. A new drawing's own
// Standard is 1.0, so the width alone tells which style a letter has taken.
constexpr const char* narrow = "-STYLE\nStandard\nromans.shx\n0\n0.3\n0\nN\nN\nN\n";
constexpr const char* wide = "-STYLE\nWide\nromans.shx\n0\n2\n0\nN\nN\nN\n";
constexpr const char* renamed = "RENAME\nS\nStandard\nOffice\n";

class CarriedStyles : public Drafting
{
protected:
    // Of all words, once they are single texts.
    std::string widthsOfLetters()
    {
        return ofAllWords("(rtos (cdr (assoc 41 (tblsearch \"STYLE\" s))) 2 1)");
    }

    const TemporaryFolder m_folder;

private:
    std::string ofAllWords(const std::string& told)
    {
        // Three rounds, because a reference gives its table, the table its paragraph and that its
        // single texts. The walk skips what has no group 7, such as lines, and USERS1 hands the
        // string to C++. The drawing stays exploded afterwards.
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
    // The file is written before the renaming, so it still holds a Standard of 0.3 that can clash
    // with the one in a new drawing.
    type(narrow + std::string(schedule) + note + "-WBLOCK\n" + plan + "\n*\n" + renamed + wide);
    EXPECT_EQ(widthsOfLetters(), "0.3 0.3 ") << "nothing is called Standard";
    for (const bool isMerged : {false, true}) {
        newDrawing();
        // Type 0 binds the style under a name of its own, which keeps 0.3. Type 1 merges by name,
        // so the drawing's own Standard wins and gives 1.0.
        type("-XREF\nA\n" + plan + "\n0,0 1 1 0\nBINDTYPE " + std::to_string(isMerged) + "\n");
        type("-XREF\nB\nplan\n");
        EXPECT_EQ(widthsOfLetters(), isMerged ? "1.0 1.0 " : "0.3 0.3 ");
        close();
    }
}

TEST_F(CarriedStyles, OfSingleBlocksKeepTheirLettersWithoutTheReference)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    type(narrow + std::string(schedule) + "-BLOCK\nList\n0,0 L \n-INSERT\nList\n0,0 1 1 0\n-WBLOCK\n" + plan +
         "\n*\n");
    newDrawing();
    // The reference is detached after the one block is bound, so the table's style must have come
    // along with the block.
    type("BINDTYPE 0\n-XREF\nA\n" + plan + "\n0,0 1 1 0\n-XBIND\nB\nplan|List\n-XREF\nD\nplan\n");
    type("-INSERT\nplan$0$List\n0,0 1 1 0\n");
    EXPECT_EQ(widthsOfLetters(), "0.3 ");
}

TEST_F(CarriedStyles, OfMultilinesAreCalledAsTheyAreKept)
{
    const std::string plan = m_folder.path() + "/plan.dwg";
    // One offset of the style is changed from 0.5 to 2.0, so the file's Standard differs from the
    // one that the next drawing uses for its own multiline.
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
        // With a null id the note has no style to follow. Taking the current one would give Wide's
        // 2.0, but the test wants the 0.3 of the renamed style.
        old->setTextStyleId({});
    });
    type(renamed + std::string(wide));
    EXPECT_EQ(widthsOfLetters(), "0.3 ");
}

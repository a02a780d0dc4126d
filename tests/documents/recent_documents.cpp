// Drawings that the user worked on lately.
#include "modules/documents/document_state.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include <fstream>

#include "documents/recent_documents.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"

namespace
{
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

// The fixture is its own listener: it signs up when it is made and signs off when it goes, so the
// list isn't left with a dead object. heard strings together what it was told: + for added, - for
// removed, ^ for moved to the front, ! for a changed pin.
class RecentDocuments : public Drafting, public ZrApRecentDocumentReactor
{
protected:
    RecentDocuments() { zredAddRecentDocumentReactor(this, true); }
    ~RecentDocuments() override { zredAddRecentDocumentReactor(this, false); }

    void documentAdded(ZrApRecentDocument& document) override { heard += L"+" + document.path(); }
    void documentRemoved(ZrApRecentDocument& document) override { heard += L"-" + document.path(); }
    void documentMovedToFront(ZrApRecentDocument& document) override { heard += L"^" + document.path(); }
    void documentPinStateChanged(ZrApRecentDocument& document) override { heard += L"!" + document.path(); }

    static ZrString paths(ZrApRecentDocumentListImp& list)
    {
        ZrString all;
        for (int i = 0; i < list.GetCount(); ++i)
            all += list.GetRecentDocument(i)->path();
        return all;
    }

    ZrString heard;
};
} // namespace

TEST_F(RecentDocuments, ComeBackInTheirOrderAndMakeRoomUnlessTheyArePinned)
{
    constexpr const wchar_t* section = L"Recent Test List";
    ZrApRecentDocumentListImp list(section, L"File%d", 3);
    for (const wchar_t* const path : {L"/a", L"/b", L"/c"})
        list.Add(path, true);
    list.GetRecentDocument(L"/a")->pin(true);
    // There is room for 3, newest first: c, b, a. Adding /B moves /b to the front under the new
    // spelling. Then /d needs a place, and /c has to go, because /a is older but pinned.
    list.Add(L"/B", true); // the same in another spelling
    list.Add(L"/d", true);
    EXPECT_EQ(paths(list), L"/d/B/a");
    EXPECT_EQ(heard, L"+/a+/b+/c!/a^/B-/c+/d");
    list.WriteList();

    // Entry 2 is /B. With a class that can't be found, it is left out when the list is read, and
    // /d and /a remain.
    Settings::write().currentProfile(section).setString(L"Class2", L"NobodyKnowsIt");
    ZrApRecentDocumentListImp next(section, L"File%d", 3);
    EXPECT_EQ(paths(next), L"/d/a");
    EXPECT_TRUE(next.GetRecentDocument(L"/a")->isPinned());
    EXPECT_EQ(next.GetRecentDocument(0)->openedTime(), list.GetRecentDocument(0)->openedTime());
    next.GetRecentDocument(0)->pin(true);
    next.Add(L"/e", true);
    // /a got its pin back from the settings and /d was pinned above, so with /e the list is full
    // of pinned entries and /f finds no room.
    next.GetRecentDocument(0)->pin(true);
    next.Add(L"/f", true);
    EXPECT_EQ(paths(next), L"/e/d/a") << "all are pinned";
    next.EraseList();
    EXPECT_EQ(ZrApRecentDocumentListImp(section, L"File%d", 3).GetCount(), 0);
}

TEST_F(RecentDocuments, DifferInCapitalsWhereBothAreThere)
{
    const TemporaryFolder folder;
    ZrApRecentDocumentListImp list(L"Recent Test List", L"File%d", 3);
    for (const char* const name : {"Plan.dwg", "plan.dwg"}) {
        // The stream is a temporary and closes at the end of this statement, so the file exists
        // before Add is called. The count of 2 needs a file system that tells capitals apart.
        std::ofstream(folder / name) << "x";
        list.Add(zr::fromUtf8((folder / name).string()), true);
    }
    EXPECT_EQ(list.GetCount(), 2);
}

TEST_F(RecentDocuments, AreShownAndOpenedByTheHost)
{
    using Action = ZrApRecentDocumentAction;
    ZrApRecentDocument::clear();
    ZrApRecentDocument::setSuppressFileMRU(false);
    for (const wchar_t* const path : {L"/old", L"/pinned", L"/set.DST", L"/new"})
        ZrApRecentDocument::add(path, true);
    ZrApRecentDocument::fromPath(L"/pinned")->pin(true);
    const auto most = std::exchange(prefs().MRUFilesToAppMenu, 2);
    ZrString shown;
    // /set.DST is newer than /pinned, but it is passed over and takes up neither of the two
    // places.
    for (ZrApRecentDocumentIterator each; !each.done(); each.step())
        shown += each.recentDocument()->path();
    EXPECT_EQ(shown, L"/new/pinned");
    prefs().MRUFilesToAppMenu = most;

    heard = L"";
    Action::setExecution([&](const ZrString& action, ZrApRecentDocument& document) {
        EXPECT_FALSE(Action::Execute(L"ZORV.Open", L"/old")) << "one at a time";
        ZrApRecentDocument::add(document.path(), false);
        EXPECT_EQ(heard, L"") << "they hear of it afterwards";
        return action == L"ZORV.Open";
    });
    EXPECT_TRUE(Action::Execute(L"ZORV.Open", L"/old"));
    EXPECT_EQ(heard, L"^/old");
    EXPECT_FALSE(Action::CanExecute(L"ZORV.OpenReadOnly", L"/set.DST"));
    // The callback would return false for this action, so the true answer shows that removing
    // isn't left to it.
    EXPECT_TRUE(Action::Execute(L"ZORV.Remove", L"/old"));
    EXPECT_EQ(heard, L"^/old-/old");
    EXPECT_FALSE(Action::Remove(L"ZORV.Open"));
    EXPECT_FALSE(Action::Execute(L"ZORV.Open", L"/old"));
    // The callback refers to this test object and must not outlast it.
    Action::setExecution(nullptr);
    ZrApRecentDocument::clear();
    ZrApRecentDocument::setSuppressFileMRU(true);
}

TEST(TemporaryDrawings, AreKnownByTheirNames)
{
    // The last part of the path has to begin with Z$R, in capitals or not, and go on with a hex
    // digit. G is none, and in /Z$R1/plan.dwg the last part is plan.dwg.
    for (const wchar_t* const path : {L"/tmp/Z$R1F.dwg", L"C:z$ra", L"\\\\there\\Z$R0.DWG"})
        EXPECT_TRUE(tmpVerify(path));
    for (const wchar_t* const path : {L"Z$RG.dwg", L"Z$R", L"aZ$R1", L"/Z$R1/plan.dwg", L""})
        EXPECT_FALSE(tmpVerify(path));
    EXPECT_FALSE(tmpVerify(nullptr));
}

// The text that is edited in its place, as modules and hosts reach it.
#include "support/Drafting.h"

#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "pal/messages.h"
#include "texteditor/ZrEdInplaceTextEditor.h"

namespace
{
class OpenText : public Drafting
{
protected:
    using Editor = ZrEdInplaceTextEditor;

    void SetUp() override
    {
        Drafting::SetUp();
        type("ZOOM 0,0 12,8\n-LAYER N notes\n\n");
        set(L"IPEMODE", 1);
        type("(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 1 5 0) "
             "(40 . 0.5) (41 . 8) (71 . 1) (1 . \"one two one\")))\n");
    }
    void TearDown() override
    {
        set(L"IPEMODE", 0);
        Drafting::TearDown();
    }
    ZrDbObjectPointer<ZrDbMText> text() const
    {
        return ZrDbObjectPointer<ZrDbMText>(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    }
};
} // namespace

TEST_F(OpenText, IsSearchedFormedAndKept)
{
    EXPECT_FALSE(zredGetCurrentInplaceTextEditor());
    Editor& editor = *Editor::current();
    EXPECT_EQ(editor.setDefinedWidth(3), Zorv::eBadArgument);
    type("TEXTEDIT\nL\n");
    inApplication([&] {
        ASSERT_EQ(zredGetCurrentInplaceTextEditor(), &editor);
        EXPECT_EQ(editor.findMatchItem(0, L"ONE"), Zorv::eOk);
        EXPECT_EQ(editor.replaceCurrentMatchItem(0, L"ONE", L"1"), Zorv::eOk);
        EXPECT_EQ(editor.engine()->get_selection_text(), L"one");
        EXPECT_EQ(editor.addUndoMarker(62), Zorv::eBadArgument);
        EXPECT_EQ(editor.addUndoMarker(61), Zorv::eOk);
        EXPECT_EQ(editor.undo(), Zorv::eOk); // the empty step
        EXPECT_EQ(editor.replaceAllMatchItems(TextEditor::Find::WholeWords, L"t?o", L""), 0);
        EXPECT_EQ(editor.run(TextAction::Unstack), Zorv::eBadArgument);
        EXPECT_EQ(editor.setTextLayer(L"nowhere"), Zorv::eBadArgument);
        EXPECT_EQ(editor.setTextLayer(L"notes"), Zorv::eOk);
        EXPECT_EQ(editor.setDefinedWidth(6), Zorv::eOk);
        EXPECT_EQ(editor.setAnnotative(true), Zorv::eOk);
        editor.setCanExitInplaceEditor(false);
        EXPECT_EQ(editor.close(Editor::kExitSave), Zorv::eBadArgument);
    });
    key(zr::Key::Escape);
    EXPECT_TRUE(IPEIsActive());
    inApplication([&] {
        editor.setCanExitInplaceEditor(true);
        EXPECT_EQ(editor.close(Editor::kExitSave), Zorv::eOk);
    });
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(text()->contents(), L"1 two one");
    EXPECT_EQ(text()->width(), 6);
    EXPECT_TRUE(zrdbIsAnnotative(text().object()));
    EXPECT_EQ(ZrDbSymbolUtilities::getSymbolName(text()->layerId()), L"notes");
}

TEST_F(OpenText, GivesWayToAnother)
{
    ZrDbMText other;
    other.setContents(L"a\tb");
    other.setTextHeight(0.5);
    other.setLocation({1, 3, 0});
    type("TEXTEDIT\nL\nX");
    inApplication([&] {
        ZrEdInplaceTextEditorSettings settings;
        settings.setEditFlags(ZrEdInplaceTextEditorSettings::kCaretAtEnd);
        settings.setSupportTab(false);
        EXPECT_EQ(Editor::current()->invoke(&other, &settings), Zorv::eOk);
    });
    type("c\td");
    key(zr::Key::Enter, Modifier::Control);
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(other.contents(), L"a\tbcd");
    EXPECT_EQ(text()->contents(), L"one two oneX");
}

TEST_F(OpenText, AsksItsHostBeforeTheCommandLine)
{
    struct Host : IZrEdInplaceTextEditorHost {
        void createToolbar() override { said += "["; }
        void removeToolbar() override { said += "]"; }
        bool createFindReplaceDlg() override
        {
            said += "find";
            return Editor::current()->findMatchItem(0, L"two") == Zorv::eOk;
        }
        std::string said;
    } host;
    int begun = 0;
    zredRegisterIPETestingCallBack([&](Editor& editor) { begun += editor.endOfText(); });
    Editor::current()->setHost(&host);
    type("TEXTEDIT\nL\n");
    key('F', Modifier::Control);
    type("2");
    key(zr::Key::Enter, Modifier::Control);
    Editor::current()->setHost(nullptr);
    zredRegisterIPETestingCallBack(nullptr);
    EXPECT_EQ(host.said, "[find]");
    EXPECT_EQ(begun, 11);
    EXPECT_EQ(text()->contents(), L"one 2 one");
}

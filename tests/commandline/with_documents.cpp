#include "commandline/module_application.h"
#include "support/Drafting.h"

namespace
{

int living = 0;
struct Note {
    explicit Note(ZrApDocument* document) : drawing(document) { ++living; }
    ~Note() { --living; }
    ZrApDocument* drawing;
};

class Notes : public RxZorvApplicationWithDocData<Note>
{
public:
    Note* createDocData(ZrApDocument* document) override { return new Note(document); }
};

} // namespace

TEST_F(Drafting, EachDrawingHasDataOfItsOwn)
{
    inApplication([this] {
        Notes notes;
        ZrApDocument* const first = zrDocManagerPtr()->mdiActiveDocument();
        EXPECT_EQ(notes.getDocData(first, false), nullptr);
        Note* const note = notes.getDocData(first, true);
        ASSERT_NE(note, nullptr);
        EXPECT_EQ(note->drawing, first);
        EXPECT_EQ(notes.getDocData(first, true), note);
        notes.setDocReactEnabled(false);
        EXPECT_EQ(living, 0);
        notes.setAutoCreateOpenDocs(true);
        EXPECT_EQ(living, documentCount());
    });
    EXPECT_EQ(living, 0);

    Notes notes;
    notes.setAutoCreateOpenDocs(true);
    newDrawing();
    EXPECT_EQ(living, documentCount());
    type("CLOSE\n");
    EXPECT_EQ(living, documentCount());
}

TEST(ModuleApplications, TellWhatCannotBeLoaded)
{
    RxZorvApplication application;
    EXPECT_EQ(application.initialize(nullptr, L"missing.dll", L"", L"", L""), Zorv::eNotLoaded);
    EXPECT_EQ(application.initialize(nullptr, L"", L"", L"", L""), Zorv::eAlreadyDone);
    ZrxModuleLoader loader;
    EXPECT_EQ(loader.setFileName(L""), Zorv::eNothingYet);
    EXPECT_EQ(loader.setFileName(L"missing.zrx"), Zorv::eNotLoaded);
}

/*
 * Tests what becomes of a document of another program that is embedded in a drawing. A small DXF
 * text brings one in, and the fixture compares its name, bytes and place after moving, saving and
 * reading it back. Module registers itself as the handler of such documents for as long as it
 * lives, so each test shows the behaviour without one first and creates it afterwards. The last
 * test looks at when a new preview is drawn, inside and outside a command.
 */
#include "hostui/embedded_documents.h"

#include "modules/graphics/display_services.h"
#include "support/CurveDrafting.h"
#include "support/own_home.h"

#include "database/open_objects.h"
#include "database/ZrDbOle2Frame.h"
#include "display/display_queue.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

namespace
{
// As other programs write it, with a picture of it before its own data.
constexpr char drawingWithDocument[] =
    "0\nSECTION\n2\nENTITIES\n0\nOLE2FRAME\n5\n50\n100\nXxEntity\n8\n0\n160\n2\n310\nFFFF\n100\nXxOle2Frame\n"
    "70\n2\n3\nPrices\n10\n2\n20\n5\n30\n0\n11\n6\n21\n3\n31\n0\n71\n2\n72\n1\n90\n4\n310\n0102\n310\nA0FF\n"
    "1\nOLE\n0\nENDSEC\n0\nEOF\n";

// Is the registered module exactly as long as it exists, so its place in a test decides which
// steps find one. paste() counts its calls, and the count, being above zero, also tells the caller
// that it pasted.
struct Module : EmbeddedDocuments {
    Module() { setEmbeddedDocuments(this); }
    ~Module() override { setEmbeddedDocuments(nullptr); }
    bool paste() override { return ++pasted; }
    void open(const ZrDbOle2Frame& frame) override { opened = frame.document().name; }
    int pasted = 0;
    ZrString opened;
};

struct EmbeddedDocument : CurveDrafting {
    // The file gives the corners 2,5 and 6,3. The test moves them by 1,0, so the frame starts at
    // 3,3, is 4 wide and 2 high. The bytes are the two chunks 0102 and A0FF joined; FFFF stands
    // before them in the entity's picture and may not get in.
    void expectDocument()
    {
        const ZrDbObjectPointer<ZrDbOle2Frame> frame(zrdbSpaceOf(database()->modelSpaceId())->first());
        ASSERT_TRUE(frame);
        EXPECT_EQ(frame->document().name, L"Prices");
        EXPECT_EQ(frame->document().bytes, "\x01\x02\xA0\xFF");
        EXPECT_EQ(frame->place(), (ZrDbImage::Place{{3, 3, 0}, {4, 0, 0}, {0, 2, 0}}));
    }
};
} // namespace

TEST_F(EmbeddedDocument, StaysWhatItWasAndShowsAsAFrame)
{
    const std::string there = ownHome.write("theirs.dxf", drawingWithDocument);
    const std::string own = ownHome.folder + "/own.dwg", back = ownHome.folder + "/back.dxf";
    type("DXFIN\n" + there + "\nMOVE ALL\n\n0,0 1,0\n");
    expectDocument();
    inCommand([this] {
        const ZrDbObjectPointer<ZrDbOle2Frame> frame(zrdbSpaceOf(database()->modelSpaceId())->first(),
                                                     ZrDb::kForWrite);
        EXPECT_EQ(frame->getSourceFilePath(), L"");
        // The second path replaces the first, and it is the one that has to come back from both
        // files.
        for (const wchar_t* const each : {L"/old", L"/home/anna/prices.ods"})
            EXPECT_EQ(frame->setSourceFilePath(each), Zorv::eOk);
    });
    type("SAVEAS\n\n" + own + "\nDXFOUT\n" + back + "\n\n");
    for (const std::string& file : {own, back}) {
        // A new drawing first, so that what is found afterwards can only come from the file.
        newDrawing();
        type((file == own ? "OPEN\n" : "DXFIN\n") + file + "\n");
        expectDocument();
        EXPECT_EQ(ZrDbObjectPointer<ZrDbOle2Frame>(zrdbSpaceOf(database()->modelSpaceId())->first())
                      ->getSourceFilePath(),
                  L"/home/anna/prices.ods");
    }
    type("LIST ALL\n\nZOOM 0,0 10,8\nREGEN\n");
    EXPECT_TRUE(hasSaid("Prices"));

    // The frame is in this picture. It has to stay with 2, go with 1 and come back with 0.
    const Imvel::Image shown = picture();
    type("OLEHIDE 2\n");
    EXPECT_EQ(picture(), shown) << "on sheets alone";
    type("OLEHIDE 1\n");
    EXPECT_NE(picture(), shown);
    type("OLEHIDE 0\nREGEN\n");
    EXPECT_EQ(picture(), shown);

    // A place on the lower edge of the frame, which runs from 3,3 to 7,3.
    const Pixel frame = pixelAt(4, 3);
    cancel();
    doubleClick(frame);
    EXPECT_TRUE(hasSaid("the module for them isn't installed"));
    EXPECT_EQ(prompt(), "Command: ");
    cancel();
    // From here on a double click reaches open(), which notes the name of the document.
    const Module module;
    doubleClick(frame);
    EXPECT_EQ(module.opened, L"Prices");
}

TEST_F(EmbeddedDocument, IsPastedByAModule)
{
    constexpr unsigned movable = 2;
    OpenClipboard(nullptr);
    EmptyClipboard();
    // The clipboard owns the memory after this call, so it isn't freed here. The format is the
    // only thing on the clipboard, so there is nothing else that could be pasted instead.
    SetClipboardData(RegisterClipboardFormat(L"application/x-prices"), GlobalAlloc(movable, 8));
    CloseClipboard();
    type("PASTECLIP\n");
    EXPECT_TRUE(hasSaid("the module for them isn't installed"));
    EXPECT_EQ(drawn(), "");
    const Module module;
    type("PASTECLIP\n");
    EXPECT_EQ(module.pasted, 1);
}

TEST_F(EmbeddedDocument, IsShownAnewWhenItsModuleSaysSo)
{
    type("LINE 1,1 2,2 \n");
    const ZrDbObjectId line = zrdbSpaceOf(database()->modelSpaceId())->first();
    // Queues the line, reports a preview and tells how many objects still wait. Outside a command
    // the queue is worked off at once and nothing is left; inside one the line stays queued.
    const auto waitingAfterwards = [&] {
        queueGraphicsUpdate(&line, 1);
        Quenlark::Zorvexa::Core::onOlePreviewReady();
        return numQueuedForGraphicsUpdate();
    };
    inApplication([&] { EXPECT_EQ(waitingAfterwards(), 0); });
    inCommand([&] { EXPECT_EQ(waitingAfterwards(), 1) << "the command shows it at its end"; });
}

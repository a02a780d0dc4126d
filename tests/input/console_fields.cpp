// Fields that are read key by key.
#include "database/classic_numbers.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbLine.h"
#include "modules/application/small_services.h"
#include "modules/geometry/pick_geometry.h"
#include "modules/prompts/console_field.h"
#include "requests/typed_text.h"
#include "runtime/utf8.h"
#include "start/file_names.h"
#include "support/Drafting.h"
#include "support/temporary_folder.h"
#include "throat/CCmdThroat.h"
#include "throat/script_stack.h"

#include <filesystem>
#include <fstream>

namespace
{

class ConsoleFields : public Drafting
{
protected:
    // The command waits in mgdat until the typed text comes and writes into a local by reference,
    // so what is typed has to finish the field before this returns.
    std::string field(std::string_view typed)
    {
        std::string text;
        inCommand([&] {
            const int length = mgdat();
            text = std::to_string(length) + " " + zr::toUtf8(tbfr);
        });
        type(typed);
        return text;
    }
};

} // namespace

TEST_F(ConsoleFields, EndAtABlankOutsideQuotes)
{
    // A blank ends a field as Enter does, backspace takes the last character away, and quotes keep
    // a blank inside without being counted themselves.
    EXPECT_EQ(field("abc "), "3 abc");
    EXPECT_EQ(field("ab\bc\n"), "2 ac");
    EXPECT_EQ(field("\"a b\"c\n"), "4 a bc");
    EXPECT_EQ(field("\"a b\b\bc\n\n"), "2 ac"); // the quote was never closed: Enter ends it all the same
    // Of 81 characters just the last is left: a field that is too long is dropped and begun again,
    // not cut off.
    EXPECT_EQ(field(std::string(81, 'x') + "\n"), "1 x");

    double length = 0;
    int number = 0;
    bool isNumber = true;
    // The third request has to refuse 7a and leave the -7 of the second in place.
    inCommand([&] { isNumber = scandist(&length) && scan(&number) && !scan(&number); });
    type("2.5 -7 7a ");
    EXPECT_TRUE(isNumber);
    EXPECT_EQ(length, 2.5);
    EXPECT_EQ(number, -7);
    // The first is one more than a 32-bit int holds; an empty text and a sign are refused as well.
    EXPECT_FALSE(scannat(L"2147483648", &number) || scannat(L"", &number) || scannat(L"-1", &number));
}

TEST_F(ConsoleFields, ComeFromAScriptUntilItEnds)
{
    const TemporaryFolder own;
    const std::string script = own / "zorv-fields.scr";
    // The last line has no end, so the script runs out in the middle of the second field and the
    // keyboard completes it.
    std::ofstream(script) << "first\nsec";
    std::string fields;
    inCommand([&] {
        GetActiveCmdThroat()->scriptControl()->open(zr::fromUtf8(script), false);
        for (int i = 0; i < 2; ++i) {
            mgdat();
            fields += zr::toUtf8(tbfr) + ",";
        }
    });
    type("ond ");
    EXPECT_EQ(fields, "first,second,");
    std::filesystem::remove(script);
}

TEST(FileNames, AreTakenApart)
{
    // Just the last dot of the name divides it, and dots in folders don't count. A path that ends
    // with a separator is all folder and no file.
    const struct {
        const wchar_t *path, *folder, *name, *extension;
        bool isFile;
    } cases[] = {{L"/a.b/c.d.dwg", L"/a.b/", L"c.d", L".dwg", true},
                 {L"C:\\x\\plan", L"C:\\x\\", L"plan", L"", true},
                 {L"/a.b/", L"/a.b/", L"", L"", false}};
    for (const auto& c : cases) {
        ZrString folder, name, extension;
        EXPECT_EQ(zredFNSplit(c.path, &folder, &name, &extension), c.isFile);
        EXPECT_TRUE(folder == c.folder && name == c.name && extension == c.extension) << zr::toUtf8(c.path);
        EXPECT_EQ(HasNoExtension(c.path), !*c.extension);
    }
}

TEST_F(Drafting, FindsTheNearestPointOfAnArcInTheUsersSystem)
{
    type("UCS 10,0 \n");
    // The centre is the origin of the user's system, so the nearest point has x = 2 there, not 12.
    // The arc spans one radian from the x axis: the first point lies just inside it, the second
    // opposite, which gives 0. Something that isn't an arc gives -1.
    const ZrDbArc arc({10, 0, 0}, 2, 0, 1);
    ZrGePoint3d nearest;
    EXPECT_EQ(dnearcir(&arc, {5, 0.001, 0}, nearest), 1);
    EXPECT_NEAR(nearest.x, 2, 1e-3);
    EXPECT_EQ(dnearcir(&arc, {-5, 0, 0}, nearest), 0);
    const ZrDbLine line({0, 0, 0}, {1, 0, 0});
    EXPECT_EQ(dnearcir(&line, {}, nearest), -1);
}

// Edited lists of annotation scales.
#include "properties/scale_list.h"

#include "application/current_drawing.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "modules/views/scale_lists.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"
#include "viewports/listed_scales.h"

// Edits the scale list of the open drawing through the zred functions and reads it back as one
// line of text, so that a test compares names, factors and order at once.
class ScaleLists : public Drafting
{
protected:
    // Each scale gives its name, its factor and a space, such as "1:3=3 ". The loading call
    // allocates the entries, so they are freed once the text is built.
    std::string list(bool filtered = false)
    {
        ZrScaleEntry* entries = nullptr;
        int count = 0;
        zredLoadAndFilterScaleList(entries, count, filtered, false, database());
        std::string names;
        for (int i = 0; i < count; ++i)
            names += zr::toUtf8(entries[i].name) + ZrStringFactor(entries[i]) + ' ';
        zredFreeScaleList(entries, count);
        return names;
    }
    // Only scales with one paper unit show a factor, and it is cut to a whole number: 2.5 would
    // show as 2.
    static std::string ZrStringFactor(const ZrScaleEntry& entry)
    {
        return entry.paperUnits == 1 ? "=" + std::to_string(static_cast<int>(entry.drawingUnits)) : "";
    }
    // The entry keeps the pointer and not a copy, so the name must outlive it. The cast only suits
    // the field's type, and a literal must never be written through it.
    static ZrScaleEntry entry(const wchar_t* name, double units)
    {
        return {const_cast<wchar_t*>(name), 1, units};
    }
    // A null id means that there is no such scale. The pointer owns the context that getContext
    // hands out.
    ZrDbObjectId find(const wchar_t* name) const
    {
        const auto* const scales =
            database()->objectContextManager()->contextCollection(zrdbAnnotationScaleCollectionName());
        const std::unique_ptr<ZrDbObjectContext> scale(scales->getContext(name));
        return scale ? scale->uniqueIdentifier() : ZrDbObjectId();
    }
};

TEST_F(ScaleLists, KeepWhatIsInUseThroughEveryEdit)
{
    type("CANNOSCALE 1:50\n");
    // The ids are taken before any edit, to tell later whether a scale is still the same object.
    const ZrDbObjectId used = find(L"1:50"), other = find(L"1:20");
    inCommand([&] {
        // The 7 offered for 1:50 is ignored because the scale is in use, and 1:20 goes because it
        // isn't in the list.
        const ZrScaleEntry saved[] = {entry(L"1:3", 3), entry(L"1:50", 7)};
        zredSaveScaleList(saved, 2, database());
        EXPECT_EQ(list(), "1:3=3 1:50=50 ");
        EXPECT_TRUE(other.isErased());
        zredSaveScaleList(saved, 1, database());
        EXPECT_EQ(list(), "1:3=3 1:50=50 ");

        // Entries at the same index belong together, so the object of 1:50 becomes 1:40 and keeps
        // its id. 1:3 isn't in the new list and goes.
        const ZrScaleEntry before[] = {entry(L"1:50", 50)}, after[] = {entry(L"1:40", 40)};
        zredUpdateScaleList(before, after, 1, database());
        EXPECT_EQ(list(), "1:40=40 ");
        EXPECT_EQ(find(L"1:40"), used);
    });
    EXPECT_EQ(variable<std::string>(L"CANNOSCALE"), "1:40");
}

TEST_F(ScaleLists, ComeBackToTheUsualOnes)
{
    inCommand([&] {
        const std::string usual = list();
        // The filter hides the name with _XREF. 1:1 remains although it wasn't saved.
        const ZrScaleEntry odd[] = {entry(L"1:2", 3), entry(L"1:7_XREF", 7)};
        zredSaveScaleList(odd, 2, database());
        EXPECT_EQ(list(true), "1:2=3 1:1=1 ");
        zredResetScaleList(false, false, database()); // nothing goes
        const std::string all = list();
        // The usual 1:2 needs its name back, so the odd one with factor 3 moves to 1:2_1.
        EXPECT_NE(all.find("1:2_1=3 "), std::string::npos) << all;
        EXPECT_NE(all.find("1:7_XREF=7 "), std::string::npos) << all;
        EXPECT_NE(all.find(" 1:2=2 "), std::string::npos) << all;
        zredResetScaleList(true, false, database());
        EXPECT_EQ(list(), usual);
        ZrDbObjectIdArray removed;
        zredResetAndEraseScaleList(true, true, true, removed, database());
        EXPECT_EQ(list(), "");
    });
}

TEST_F(ScaleLists, OfNewDrawingsAreTheUsers)
{
    const ZrScaleEntry own[] = {entry(L"1:1", 1), entry(L"1:9", 9), entry(L"1:11", 11)};
    zredSetDefaultScaleList(own, 3, {0, 1, 2});
    ZrScaleEntry* entries = nullptr;
    int count = 0, unit = -1;
    zrdbGetDefaultScaleList(entries, count, unit, 1, false, nullptr);
    // Two of the three scales come back, and the next checks read the second, so the test must
    // stop here if it is missing.
    ASSERT_EQ(count, 2);
    EXPECT_EQ(unit, 0);
    EXPECT_EQ(ZrString(entries[1].name), L"1:11");
    zredFreeScaleList(entries, count);
    // The default list belongs to no drawing, so it is emptied again by hand.
    zredSetDefaultScaleList(nullptr, 0, {});
}

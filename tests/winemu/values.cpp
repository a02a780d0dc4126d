#include "winemu/clipboard.h"
#include "winemu/com.h"
#include "winemu/drawing.h"
#include "winemu/memory.h"
#include "winemu/ole.h"
#include "winemu/strings.h"
#include "winemu/time.h"

#include <cstdlib>
#include <ctime>

TEST(BoundedCopies, CutAndTerminate)
{
    wchar_t text[5];
    EXPECT_EQ(wcscpy_s(text, L"abcd"), 0);
    EXPECT_EQ(wcscpy_s(text, L"efghi"), 34);
    EXPECT_STREQ(text, L"efgh");
    EXPECT_EQ(wcscpy_s(text, nullptr), 22);
    EXPECT_STREQ(text, L"");
    EXPECT_EQ(wcsncat_s(text, 5, L"abcdef", 3), 0);
    EXPECT_EQ(wcsncat_s(text, 5, L"xy", 2), 34) << "the room is smaller than the count: nothing comes";
    EXPECT_STREQ(text, L"abc");
    EXPECT_EQ(swprintf_s(text, L"%d%s", 12, L"345"), 4);
    EXPECT_STREQ(text, L"1234");
}

TEST(Numbers, AreReadFromTheFrontOfATextAndRounded)
{
    EXPECT_EQ(ms_wtoi(L" 12abc"), 12);
    EXPECT_EQ(ms_wtoi(L"x"), 0);
    EXPECT_EQ(ms_wtof(L"1,2"), 1);
    EXPECT_EQ(MulDiv(5, 1, 2), 3);
    EXPECT_EQ(MulDiv(-5, 1, 2), -3);
    EXPECT_EQ(MulDiv(2000000000, 3, 2), -1);
}

TEST(Variants, ChangeBetweenPlainKindsOrStayAsTheyWere)
{
    CComVariant value(L"12.5");
    EXPECT_EQ(value.ChangeType(VT_R8), S_OK);
    EXPECT_EQ(value, CComVariant(12.5));
    EXPECT_EQ(value.ChangeType(VT_I4), S_OK);
    EXPECT_EQ(value, CComVariant(12));
    value = CComVariant(L"12 m");
    EXPECT_EQ(value.ChangeType(VT_I8), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(value, CComVariant(L"12 m"));
    value = CComVariant(1e19);
    EXPECT_EQ(value.ChangeType(VT_I8), DISP_E_OVERFLOW);

    CComVariant array;
    array.vt = VT_ARRAY | VT_R8;
    array.parray = SafeArrayCreateVector(VT_R8, 0, 3);
    void* data = nullptr;
    SafeArrayAccessData(array.parray, &data);
    static_cast<double*>(data)[2] = 1.5;
    const CComVariant copy = array;
    array.Clear();
    LONG last = 0;
    SafeArrayGetUBound(copy.parray, 1, &last);
    SafeArrayAccessData(copy.parray, &data);
    EXPECT_EQ(last, 2);
    EXPECT_EQ(static_cast<double*>(data)[2], 1.5);
}

TEST(Moments, KeepTheirFieldsOnEveryRoad)
{
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    const SYSTEMTIME summer{2024, 7, 0, 1, 22, 30, 5, 250};
    FILETIME file;
    SYSTEMTIME back;
    ASSERT_TRUE(SystemTimeToFileTime(&summer, &file));
    EXPECT_TRUE(FileTimeToSystemTime(&file, &back));
    EXPECT_EQ(back.wMilliseconds, 250);
    EXPECT_EQ(back.wDayOfWeek, 1);
    EXPECT_TRUE(SystemTimeToTzSpecificLocalTime(nullptr, &summer, &back));
    EXPECT_EQ(back.wDay, 2);
    EXPECT_EQ(back.wHour, 0);
    EXPECT_TRUE(CTime(summer).GetAsSystemTime(back));
    EXPECT_EQ(back.wHour, 22);
    const SYSTEMTIME never{2023, 2, 0, 29, 0, 0, 0, 0};
    EXPECT_FALSE(SystemTimeToFileTime(&never, &file));

    setenv("LC_ALL", "de_DE.UTF-8", 1);
    wchar_t text[40];
    EXPECT_EQ(GetDateFormat(0x400, 1, &summer, nullptr, text, 40), 9);
    EXPECT_STREQ(text, L"01.07.24");
    GetDateFormat(0x400, 0, &summer, L"MMddyy", text, 40);
    EXPECT_STREQ(text, L"070124");
    GetTimeFormat(0x400, 0, &summer, nullptr, text, 40);
    EXPECT_STREQ(text, L"22:30:05");
    EXPECT_EQ(GetTimeFormat(0x400, 0, &summer, nullptr, text, 3), 0);
}

TEST(Guids, AreNewEachTimeAndWrittenInBraces)
{
    GUID one{};
    GUID other{};
    CoCreateGuid(&one);
    CoCreateGuid(&other);
    EXPECT_NE(one, other);
    const GUID known{0x12345678, 0x9ABC, 0x4DEF, {0x80, 1, 2, 3, 4, 5, 6, 7}};
    wchar_t text[39];
    EXPECT_EQ(StringFromGUID2(known, text, 39), 39);
    EXPECT_STREQ(text, L"{12345678-9ABC-4DEF-8001-020304050607}");
    EXPECT_EQ(StringFromGUID2(known, text, 38), 0);
}

TEST(DataObjects, HandOutCopiesOfDropsAndClipboard)
{
    COleDataObject drop;
    drop.CacheGlobalData(ClipboardFormat::FileList, MakeDroppedFiles({L"/a.dwg", L"/größe.dxf"}, {3, 4}));
    STGMEDIUM medium;
    ASSERT_TRUE(drop.GetData(ClipboardFormat::FileList, &medium));
    wchar_t name[20];
    EXPECT_EQ(DragQueryFile(medium.hGlobal, 0xFFFFFFFF, nullptr, 0), 2u);
    EXPECT_EQ(DragQueryFile(medium.hGlobal, 1, name, 20), 10u);
    EXPECT_STREQ(name, L"/größe.dxf");
    EXPECT_EQ(DragQueryFile(medium.hGlobal, 2, name, 20), 0u);
    ReleaseStgMedium(&medium);

    EmptyClipboard();
    SetClipboardData(RegisterClipboardFormat(L"drawing"), GlobalAlloc(0, 4));
    SetClipboardData(ClipboardFormat::UnicodeText, GlobalAlloc(0, 8));
    COleDataObject clipboard;
    clipboard.AttachClipboard();
    std::vector<UINT> formats;
    clipboard.BeginEnumFormats();
    for (FORMATETC format; clipboard.GetNextFormat(&format);)
        formats.push_back(format.cfFormat);
    EXPECT_EQ(formats,
              (std::vector<UINT>{RegisterClipboardFormat(L"Drawing"), ClipboardFormat::UnicodeText}));
    EmptyClipboard();
    EXPECT_FALSE(clipboard.IsDataAvailable(ClipboardFormat::UnicodeText));
}

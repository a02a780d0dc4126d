// What drawings ask of the program, and applications that answer in its place.
#include "database/ZrDbHostApplicationServices.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/CZrEditor.h"
#include "files/drawing_open.h"
#include "hostui/file_requests.h"
#include "settings/preferences.h"
#include "support/Drafting.h"

namespace
{

// The callbacks are plain functions without state of their own, so they record their calls here.
std::vector<ZrString> calls;

// Each pair of arguments makes a separate function, which lets the log tell the clients apart. The
// new name is filled in whatever the answer, so map<2> leaves "2.dwg" beside its error.
template <int number, Zorv::ErrorStatus answer>
Zorv::ErrorStatus map(ZrString& newName, const wchar_t* name, int, void*)
{
    calls.push_back(ZrString::format(L"map%d %s", number, name));
    newName = ZrString::format(L"%d.dwg", number);
    return answer;
}
void listen(const wchar_t* name, const wchar_t* newName, int, void*)
{
    calls.push_back(ZrString::format(L"%s is %s", name, newName));
}

Zorv::ErrorStatus choose(ZrDbFileSelection& selection)
{
    selection.fileName = L"from-the-store." + selection.fileTypes;
    return Zorv::eOk;
}

ZrDbHostApplicationServices& services()
{
    return *zrdbHostApplicationServices();
}

} // namespace

TEST_F(Drafting, ApplicationsFindFilesThatDrawingsName)
{
    using Client = ZrDbMapFileCallback;
    const Client declines = map<1, Zorv::eDeclined>, fails = map<2, Zorv::eKeyNotFound>,
                 maps = map<3, Zorv::eOk>;
    // Empties the log first, so that calls holds just what this one request caused.
    const auto mapped = [](const wchar_t* name) {
        ZrString found;
        calls.clear();
        return services().mapFile(found, name, 0);
    };
    EXPECT_EQ(mapped(L"a"), Zorv::eDeclined);
    EXPECT_EQ(services().registerMapFileCallback(L"A", nullptr), Zorv::eBadArgument);
    services().registerMapFileCallback(L"A", fails);
    // The last argument puts B ahead of A, which was registered earlier; C then goes to the end,
    // and the order is B, A, C.
    services().registerMapFileCallback(L"B", declines, false, true);
    services().registerMapFileCallback(L"C", maps);
    services().registerMapFileNotification(L"L", listen);
    EXPECT_STREQ(services().primaryClientForMapFileCallback(), L"B");
    ZrArray<const wchar_t*> names;
    services().getRegisteredFileMapClients(names);
    ASSERT_EQ(names.length(), 3);
    EXPECT_STREQ(names[1], L"A");

    // An error is an answer too.
    EXPECT_EQ(mapped(L"a"), Zorv::eOk);
    // B declines, so A is asked. Its eKeyNotFound ends the search before C, the listener hears the
    // name A gave, and mapFile itself still answers eOk.
    EXPECT_EQ(calls, (std::vector<ZrString>{L"map1 a", L"map2 a", L"a is 2.dwg"}));
    // The flag holds for a single request: the next one is declined without asking a client, and
    // the one after it is mapped again.
    services().setMapFlag(false);
    EXPECT_EQ(mapped(L"a"), Zorv::eDeclined);
    EXPECT_TRUE(calls.empty());
    EXPECT_EQ(mapped(L"a"), Zorv::eOk);

    // With true the call removes a client. The name alone decides which, since A and B were
    // registered with other functions than the one passed here.
    for (const wchar_t* name : {L"A", L"B", L"C"})
        EXPECT_EQ(services().registerMapFileCallback(name, maps, true), Zorv::eOk);
    EXPECT_EQ(services().registerMapFileCallback(L"A", maps, true), Zorv::eKeyNotFound);
    EXPECT_EQ(services().registerMapFileNotification(L"L", listen, true), Zorv::eOk);
    EXPECT_EQ(services().primaryClientForMapFileCallback(), nullptr);
}

TEST_F(Drafting, ApplicationsChooseFilesInTheUsersPlace)
{
    services().registerSelectFileCallback(L"Store", choose);
    ZrDbFileSelection selection;
    selection.fileTypes = L"dwg";
    EXPECT_EQ(services().selectFile(selection), Zorv::eOk);
    EXPECT_EQ(selection.fileName, L"from-the-store.dwg");
    // Takes the client off again, so the next request finds nobody to choose a file.
    services().registerSelectFileCallback(L"Store", choose, true);
    selection.fileName.clear();
    EXPECT_EQ(services().selectFile(selection), Zorv::eNoFileChosen); // there is no dialog here
}

TEST_F(Drafting, ModulesReachTheProgramByName)
{
    set(L"ORTHOMODE", 0);
    type("ORTHOMODE 1\n");
    // This name yields a function, which has to be cast from void* before the call. It takes back
    // the typed change, so ORTHOMODE returns from 1 to 0.
    inCommand([] { reinterpret_cast<void (*)()>(services().zorvInternalGetvar(L"ucmd"))(); });
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 0);
    set(L"PROXYSHOW", 2);
    // Here the pointer leads to a variable, a short that must already show the value just set.
    EXPECT_EQ(*static_cast<const short*>(services().zorvInternalGetvar(L"showproxygraphics")), 2);
    set(L"PROXYSHOW", 1);
    EXPECT_FALSE(services().zorvInternalGetvar(L"nothing"));
}

TEST_F(Drafting, ProtectedAndForeignDrawingsAreAskedAbout)
{
    ZrString password;
    EXPECT_FALSE(services().getPassword(L"a.dwg", 0, password));
    EXPECT_EQ(services().signingComplete(Zorv::eOk), Zorv::eOk);
    EXPECT_EQ(said(), "Password of a.dwg: only at a terminal or in a window\n"); // none of scripts
    services().signingComplete(static_cast<Zorv::ErrorStatus>(1103));
    // A position of 0 means that the prompt begins with this message.
    EXPECT_EQ(prompt().find("** The drawing was signed without a time"), 0);

    enum { ReadOnly = 1, NotAtAll = 3 };
    EXPECT_FALSE(services().requiredVersionNotAvailable(ReadOnly, nullptr));
    // The answer to the dialog has to be ready before the call that asks. With 2 the call returns
    // false, with 1001 further down it returns true.
    expect(L"Quenlark.ReqVersionNoOpen", 2);
    EXPECT_FALSE(services().requiredVersionNotAvailable(NotAtAll, database()));
    expect(L"Quenlark.ReqVersionReadOnly", 1001);
    EXPECT_TRUE(services().requiredVersionNotAvailable(ReadOnly, database()));
    inApplication([this] { // once it is there, nobody writes to its file
        auto* const opened = static_cast<ZrApDocImpDocument*>(document());
        EXPECT_EQ(InitEditor(*opened, kDwgInitNew, nullptr, nullptr), 0);
    });
    EXPECT_TRUE(document()->isReadOnly());
}

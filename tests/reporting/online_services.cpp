// Modules for services in the net, as they meet the program.
#include "modules/application/reports.h"
#include "support/Drafting.h"

#include "modules/application/job_data.h"
#include "reporting/user_information.h"
#include "runtime/modules.h"
#include "runtime/registry.h"

namespace
{
// Shared by the three functions below, so that the mail address is there only between signing in
// and signing out.
bool isSignedIn = false;

int signIn()
{
    isSignedIn = true;
    // The module hands the user's names to the program, which answers ONLINEUSERNAME and the full
    // name from them. Only the mail address is asked for through a function.
    zredSetNimboUserInfo({L"7", L"ann", L"Ann", L"Lee"});
    return 1;
}
int signOut()
{
    isSignedIn = false;
    zredSetNimboUserInfo({});
    return 1;
}
// The size counts wide characters. The result is the length of the text, 0 when signed out, or
// negative if it doesn't fit with its closing null.
int mail(wchar_t* buffer, int size)
{
    return std::swprintf(buffer, static_cast<std::size_t>(size), L"%ls",
                         isSignedIn ? L"ann@example.org" : L"");
}
} // namespace

using OnlineServices = Drafting;

TEST_F(OnlineServices, SignUsersInThroughTheirModule)
{
    EXPECT_FALSE(ZrWebServicesUtil::login());
    EXPECT_EQ(ZrWebServicesUtil::get(ZrWebServicesUtil::Person::Email), L"");
    // Nothing here loads the module by hand: login() has to get to it through the service name
    // that the entry function registers. The functions travel as void*, so their signatures must
    // be the ones the caller casts them back to.
    zrrxAddBuiltInModule(L"ZrConnectWebServices.bundle",
                         [](ZrRx::AppMsgCode message, void*) {
                             if (message == ZrRx::kInitAppMsg)
                                 zrrxRegisterService(L"CONNECTWEBSERVICES");
                             return 0;
                         },
                         {{"ZrConnectWebServicesLogin", reinterpret_cast<void*>(signIn)},
                          {"ZrConnectWebServicesLogout", reinterpret_cast<void*>(signOut)},
                          {"ZrConnectWebServicesGetUserEmail", reinterpret_cast<void*>(mail)}});
    EXPECT_TRUE(ZrWebServicesUtil::login());
    EXPECT_TRUE(ZrWebServicesUtil::isLoggedIn());
    EXPECT_EQ(variable<std::string>(L"ONLINEUSERNAME"), "ann");
    EXPECT_EQ(getOnlineFullName(), L"Ann Lee");
    EXPECT_EQ(ZrWebServicesUtil::get(ZrWebServicesUtil::Person::Email), L"ann@example.org");
    EXPECT_TRUE(ZrWebServicesUtil::logout());
    EXPECT_FALSE(ZrWebServicesUtil::isLoggedIn());
    // signOut hands over an empty record, which clears the variables as well.
    EXPECT_EQ(variable<std::string>(L"ONLINEUSERID"), "");
}

TEST_F(OnlineServices, HearWhatToUploadAndTellWhenItIsDone)
{
    // One object plays both parts: as handler it is given the work, as reactor it hears how the
    // work ended.
    struct Transfer : ZrJobDataServiceReactor, ZrJobDataServiceHandler {
        void upload(const ZrJDSRequest& request) override
        {
            told += "up " + request.job + "\n";
            // Completion is told from within the request, so the end of plans is noted before none
            // begins. A request without files counts as failed.
            ZrJobDataService::instance().handleUploadComplete(request, !request.files.empty());
        }
        void download(const ZrJDSRequest& request) override { told += "down " + request.job + "\n"; }
        void uploadHasEnded(const ZrJDSRequest& request, bool isDone) override
        {
            told += request.job + (isDone ? " done\n" : " failed\n");
        }
        void downloadHasEnded(const ZrJDSRequest&, bool) override {}
        std::string told;
    } transfer;
    ZrJobDataService& service = ZrJobDataService::instance();
    // Nobody is registered yet, so this request leaves no trace, and neither does the download
    // after the handler has gone.
    service.upload({"early", ""});
    service.addReactor(&transfer);
    service.registerHandler(&transfer);
    service.upload({"plans", "out", {{"a.dwg", "/tmp"}}});
    service.upload({"none", "out"});
    // The service outlives this test and the transfer doesn't, so it must be taken out of both
    // lists here.
    service.removeReactor(&transfer);
    service.unregisterHandler(&transfer);
    service.download({"late", ""});
    EXPECT_EQ(transfer.told, "up plans\nplans done\nup none\nnone failed\n");
}

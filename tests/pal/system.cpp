/*
 * Checks the services that lie between the program and the system: the last work after a crash,
 * requests to local services, small JSON and XML readers, and semaphores with a name. A crash ends
 * the process, so those tests fork a child, let it come to grief and judge it by how it ended.
 * Exit codes tell which path the child took. The other tests run in the test program itself and
 * use a local service, a file or a second process as the other side.
 */
#include "../support/LocalService.h"
#include "../support/own_home.h"
#include "pal/crash.h"
#include "pal/http.h"
#include "pal/json.h"
#include "pal/links.h"
#include "pal/Thread.h"
#include "pal/xml.h"
#include "runtime/utf8.h"

#include <csignal>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{
// Ends in the given way; answers the exit code.
int endOfChild(void (*trouble)())
{
    // The child must not return from here, or it would go on with the tests of the parent. It ends
    // in the handler or by the limits given to catchCrashes.
    const pid_t child = fork();
    if (child == 0) {
        zr::catchCrashes(
            [](int signal) {
                // Two signals make the last work itself fail: SIGILL lets it crash and SIGHUP lets
                // it hang. Both must end with 254, the code given below.
                if (signal == SIGILL)
                    raise(SIGSEGV);
                if (signal == SIGHUP)
                    pause();
                // The code proves two things: which signal was reported and that the last work ran
                // on the main thread. SIGSEGV, which is 11 on Linux, gives 111.
                if (Quenlark::Zorvexa::PAL::Thread::isMainThread())
                    _exit(100 + signal);
            },
            254, 1);
        trouble();
        // Some troubles strike on another thread or a little later, so the main thread waits here
        // for its end.
        pause();
    }
    int status = 0;
    waitpid(child, &status, 0);
    // Death by a signal is answered as a negative number and can't be mistaken for an exit code.
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

[[gnu::noinline]] int overflow(volatile int* depth)
{
    // Fills the stack with 1000 numbers a call. The volatile array and the addition after the call
    // keep the compiler from turning the recursion into a loop that needs no stack.
    volatile int more[1000];
    more[0] = *depth + 1;
    return *depth < 0 ? 0 : overflow(more) + more[0];
}
} // namespace

TEST(Crashes, LeaveTimeForTheLastWorkAndNoMore)
{
    EXPECT_EQ(endOfChild([] { raise(SIGSEGV); }), 100 + SIGSEGV);
    EXPECT_EQ(endOfChild([] { std::thread(std::abort).join(); }), 100 + SIGABRT);
    // The handler can't run on the stack that has just overflowed, so this passes if it has
    // another one.
    EXPECT_EQ(endOfChild([] {
                  volatile int depth = 0;
                  overflow(&depth);
              }),
              100 + SIGSEGV)
        << "a stack that overflowed";
    EXPECT_EQ(endOfChild([] {
                  // The main thread blocks SIGINT before it is sent to the process. It then waits
                  // until the main thread takes it, unless another thread does so in the 50 ms.
                  sigset_t interrupt;
                  sigemptyset(&interrupt);
                  sigaddset(&interrupt, SIGINT);
                  pthread_sigmask(SIG_BLOCK, &interrupt, nullptr);
                  kill(getpid(), SIGINT);
                  std::this_thread::sleep_for(std::chrono::milliseconds(50)); // time for others to take it
                  pthread_sigmask(SIG_UNBLOCK, &interrupt, nullptr);
              }),
              100 + SIGINT);
    EXPECT_EQ(endOfChild([] {
                  // The crash of the other thread starts a delay of 200 ms, and SIGINT comes after
                  // about 50. The first trouble must be the one reported: 111, not 102.
                  zr::beforeSuddenEnd([] { std::this_thread::sleep_for(std::chrono::milliseconds(200)); });
                  std::thread(raise, SIGSEGV).detach();
                  std::this_thread::sleep_for(std::chrono::milliseconds(50));
                  raise(SIGINT);
              }),
              100 + SIGSEGV)
        << "the main thread comes to grief, too, before the last work begins";
    EXPECT_EQ(endOfChild([] {
                  // Static, because the lambdas are passed as plain function pointers and can't
                  // capture. Two looks at the counter, 50 ms apart, show whether the main thread
                  // still runs; if it does, the child ends with 1.
                  static std::atomic<long> steps{0};
                  zr::beforeSuddenEnd([] {
                      const long before = steps;
                      std::this_thread::sleep_for(std::chrono::milliseconds(50));
                      if (steps != before)
                          _exit(1);
                  });
                  std::thread(raise, SIGSEGV).detach();
                  for (;;)
                      ++steps;
              }),
              100 + SIGSEGV)
        << "the main thread stands still while the drawings are saved";
    EXPECT_EQ(endOfChild([] { raise(SIGILL); }), 254) << "the last work crashes too";
    EXPECT_EQ(endOfChild([] { raise(SIGHUP); }), 254) << "the last work hangs";
    EXPECT_EQ(endOfChild([] {
                  // The inner child inherits the handler but must die of SIGABRT itself. Its
                  // signal is passed on as the exit code; had the last work run there, the code
                  // would be another.
                  const pid_t child = fork();
                  if (child == 0)
                      std::abort();
                  int status = 0;
                  waitpid(child, &status, 0);
                  _exit(WTERMSIG(status));
              }),
              SIGABRT)
        << "a child of the program has nothing to save";
}

#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__) // they bring a heap of their own
// Most of these are stopped while they hold the heap's lock.
TEST(Crashes, LeaveAHeapToWorkWith)
{
    // Starts with null pointers, which realloc treats as new blocks and free ignores, so the
    // handler can free the list even if the child was stopped before it was filled.
    static std::vector<char*> blocks(100);
    const auto changeBlocks = [](std::size_t size) {
        for (char*& block : blocks)
            block = static_cast<char*>(std::realloc(block, size += 5000));
    };
    // The byte sent through this pipe tells the parent that the child has set up its handler. A
    // signal sent earlier would simply kill it.
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    for (int i = 0; i < 20; ++i) {
        const pid_t child = fork();
        if (child == 0) {
            zr::catchCrashes(
                [](int) {
                    for (char* const block : blocks)
                        std::free(block);
                    // Needs a new block from the heap and ends with 0 if it gets one. The parent
                    // asks for a status of exactly 0, so a death by signal or the code 254 fails
                    // the test.
                    _exit(std::string(5000, 'x').size() != 5000);
                },
                254, 10);
            for (char begun = 1; write(ready[1], &begun, 1) == 1;)
                for (;;)
                    changeBlocks(2000);
        }
        char begun = 0;
        ASSERT_EQ(read(ready[0], &begun, 1), 1);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        kill(child, SIGINT);
        int status = 0;
        waitpid(child, &status, 0);
        ASSERT_EQ(status, 0);
    }
    close(ready[0]);
    close(ready[1]);
}
#endif

TEST(LocalServices, GetTheRequestAndAnswer)
{
    LocalService service("true");
    const zr::HttpReply reply = zr::askLocalService(service.port, "PUT", "syncState", "{}");
    EXPECT_TRUE(reply.isGood());
    EXPECT_EQ(reply.body, "true");
    const auto requests = service.requests();
    ASSERT_EQ(requests.size(), 1u);
    EXPECT_TRUE(requests[0].starts_with("PUT /syncState HTTP/1.1\r\n")) << requests[0];
    // Within an address this port would make elsewhere the host. The status 0 means that there was
    // no answer.
    EXPECT_EQ(zr::askLocalService("80@elsewhere", "GET", "hello", "").status, 0);
    EXPECT_EQ(zr::sha1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
}

TEST(LocalServices, OfAnotherUserGetNothing)
{
    // The service is started under another user's id, so its socket belongs to that user. Going
    // back to root works because just the effective id was changed.
    constexpr uid_t nobody = 65534;
    if (seteuid(nobody) != 0)
        GTEST_SKIP() << "only root can play two users";
    LocalService service("true");
    ASSERT_EQ(seteuid(0), 0);
    EXPECT_EQ(zr::askLocalService(service.port, "GET", "hello", "").status, 0);
    // A connection may have been made, which shows as an empty request, but no byte may have been
    // sent over it.
    for (const std::string& request : service.requests())
        EXPECT_EQ(request, "");
}

TEST(Json, TellsTheTextsOfAnObject)
{
    // The member counts at the top level and as a text: the id inside a is passed over, and a
    // number, an array, an open text and an empty input give nothing. The escape in the raw string
    // reaches the reader as it stands, while the expected text is the letter itself.
    const struct {
        const char* json;
        std::optional<std::string> id;
    } cases[] = {
        {R"({"a": {"id": "x"}, "id": "\u00e9 \"b\""})", "\u00e9 \"b\""},
        {R"({"id": 5})", {}},
        {R"(["id"])", {}},
        {R"({"id": "open)", {}},
        {"", {}},
    };
    for (const auto& [json, id] : cases)
        EXPECT_EQ(zr::textMember(json, "id"), id) << json;
}

TEST(XmlFiles, TellTheirElements)
{
    const std::string file =
        ownHome.write("product.xml", "<a><Release value=\"R25 &amp; more\"/><b x='1'/></a>");
    std::string release;
    EXPECT_TRUE(
        zr::readXml(zr::fromUtf8(file), [&](const std::string& name, const zr::XmlAttributes& attributes) {
            // The name is checked first, because at() throws for an element without this
            // attribute, such as b.
            if (name == "Release")
                release = attributes.at("value");
        }));
    EXPECT_EQ(release, "R25 & more");
    EXPECT_FALSE(zr::readXml(L"/missing", [](const auto&, const auto&) {}));
}

TEST(NamedSemaphores, CarrySignalsBetweenPrograms)
{
    // The process id keeps test runs at the same time from sharing a semaphore.
    const ZrString name = ZrString::format(L"zorvtest%d", getpid());
    zr::NamedSemaphore own(name);
    EXPECT_FALSE(own.tryWait());
    const pid_t other = fork();
    if (other == 0) {
        // Opens the semaphore anew by its name, as another program would. With _exit the child
        // runs no destructor for the copy of own that it got from the fork.
        zr::NamedSemaphore(name).signal();
        _exit(0);
    }
    waitpid(other, nullptr, 0);
    // One signal lets one wait through; the next finds nothing.
    EXPECT_TRUE(own.tryWait());
    EXPECT_FALSE(own.tryWait());
    EXPECT_FALSE(zr::sendToQueue(name, "{}"));
}

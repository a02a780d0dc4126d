#include "../support/own_home.h"
#include "pal/crash.h"
#include "pal/http.h"
#include "pal/links.h"
#include "pal/Thread.h"
#include "pal/xml.h"
#include "runtime/utf8.h"

#include <csignal>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace
{
// Ends in the given way; answers the exit code.
int endOfChild(void (*trouble)())
{
    const pid_t child = fork();
    if (child == 0) {
        zr::catchCrashes(
            [](int signal) {
                if (signal == SIGILL)
                    raise(SIGSEGV);
                if (signal == SIGHUP)
                    pause();
                if (Quenlark::Zorvexa::PAL::Thread::isMainThread())
                    _exit(100 + signal);
            },
            254, 1);
        trouble();
        pause();
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
}

[[gnu::noinline]] int overflow(volatile int* depth)
{
    volatile int more[1000];
    more[0] = *depth + 1;
    return *depth < 0 ? 0 : overflow(more) + more[0];
}

// Answers one request and remembers it.
class Service
{
public:
    Service()
    {
        m_socket = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof place;
        bind(m_socket, reinterpret_cast<sockaddr*>(&place), size);
        listen(m_socket, 1);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&place), &size);
        port = std::to_string(ntohs(place.sin_port));
        m_thread = std::thread([this] { answer(); });
    }
    ~Service()
    {
        m_thread.join();
        close(m_socket);
    }

    std::string port;
    std::string request;

private:
    void answer()
    {
        const int caller = accept(m_socket, nullptr, nullptr);
        char text[2000];
        while (request.find("{}") == request.npos)
            request.append(text, static_cast<std::size_t>(read(caller, text, sizeof text)));
        const std::string reply = "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\ntrue";
        if (write(caller, reply.data(), reply.size()) > 0)
            close(caller);
    }

    int m_socket;
    std::thread m_thread;
};
} // namespace

TEST(Crashes, LeaveTimeForTheLastWorkAndNoMore)
{
    EXPECT_EQ(endOfChild([] { raise(SIGSEGV); }), 100 + SIGSEGV);
    EXPECT_EQ(endOfChild([] { std::thread(std::abort).join(); }), 100 + SIGABRT);
    EXPECT_EQ(endOfChild([] {
                  volatile int depth = 0;
                  overflow(&depth);
              }),
              100 + SIGSEGV)
        << "a stack that overflowed";
    EXPECT_EQ(endOfChild([] {
                  sigset_t interrupt;
                  sigemptyset(&interrupt);
                  sigaddset(&interrupt, SIGINT);
                  pthread_sigmask(SIG_BLOCK, &interrupt, nullptr);
                  kill(getpid(), SIGINT);
                  std::this_thread::sleep_for(std::chrono::milliseconds(50)); // time for others to take it
                  pthread_sigmask(SIG_UNBLOCK, &interrupt, nullptr);
              }),
              100 + SIGINT);
    EXPECT_EQ(endOfChild([] { raise(SIGILL); }), 254) << "the last work crashes too";
    EXPECT_EQ(endOfChild([] { raise(SIGHUP); }), 254) << "the last work hangs";
    EXPECT_EQ(endOfChild([] {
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

// Most of these are stopped while they hold the heap's lock.
TEST(Crashes, LeaveAHeapToWorkWith)
{
    static std::vector<char*> blocks(100);
    const auto changeBlocks = [](std::size_t size) {
        for (char*& block : blocks)
            block = static_cast<char*>(std::realloc(block, size += 5000));
    };
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    for (int i = 0; i < 20; ++i) {
        const pid_t child = fork();
        if (child == 0) {
            zr::catchCrashes(
                [](int) {
                    for (char* const block : blocks)
                        std::free(block);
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

TEST(LocalServices, GetTheRequestAndAnswer)
{
    zr::HttpReply reply;
    std::string request;
    {
        Service service;
        reply = zr::askLocalService(service.port, "PUT", "syncState", "{}");
        request.swap(service.request);
    }
    EXPECT_TRUE(reply.isGood());
    EXPECT_EQ(reply.body, "true");
    EXPECT_TRUE(request.starts_with("PUT /syncState HTTP/1.1\r\n")) << request;
    EXPECT_EQ(zr::askLocalService("80@elsewhere", "GET", "hello", "").status, 0);
    EXPECT_EQ(zr::sha1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
}

TEST(XmlFiles, TellTheirElements)
{
    const std::string file =
        ownHome.write("product.xml", "<a><Release value=\"R25 &amp; more\"/><b x='1'/></a>");
    std::string release;
    EXPECT_TRUE(
        zr::readXml(zr::fromUtf8(file), [&](const std::string& name, const zr::XmlAttributes& attributes) {
            if (name == "Release")
                release = attributes.at("value");
        }));
    EXPECT_EQ(release, "R25 & more");
    EXPECT_FALSE(zr::readXml(L"/missing", [](const auto&, const auto&) {}));
}

TEST(NamedSemaphores, CarrySignalsBetweenPrograms)
{
    const ZrString name = ZrString::format(L"zorvtest%d", getpid());
    zr::NamedSemaphore own(name);
    EXPECT_FALSE(own.tryWait());
    const pid_t other = fork();
    if (other == 0) {
        zr::NamedSemaphore(name).signal();
        _exit(0);
    }
    waitpid(other, nullptr, 0);
    EXPECT_TRUE(own.tryWait());
    EXPECT_FALSE(own.tryWait());
    EXPECT_FALSE(zr::sendToQueue(name, "{}"));
}

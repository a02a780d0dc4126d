// A debugger of list programs, which knows this program by its process number.
#include "support/Drafting.h"

#include "registry/command_registry.h"
#include "runtime/registry.h"
#include "runtime/utf8.h"
#include "scripting/debugger_link.h"

#include <mqueue.h>
#include <semaphore.h>
#include <thread>

namespace
{
// Plays the debugger's side of the link: it owns a message queue to read from and posts the
// semaphore that asks this program for a session. SetUp opens the queue before a test asks for
// anything, askForSession rings and then lets the program work, and message reads what was sent.
// Without a debugging module the answer is a framed text; with a Session as host, the session
// starts instead and nothing is sent.
class ListDebugger : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        mq_attr size{};
        size.mq_maxmsg = 2;
        // The buffer in message() has this size too; mq_receive fails if its buffer is smaller
        // than the queue's message size.
        size.mq_msgsize = 1000;
        m_name = "/" + zr::toUtf8(getUniqueDbgUtilName(L"errDbgMsg_vscode"));
        // Since the queue doesn't block, message() can find it empty and go on instead of hanging
        // the test.
        m_queue = mq_open(m_name.c_str(), O_CREAT | O_RDONLY | O_NONBLOCK, 0600, &size);
    }
    void TearDown() override
    {
        mq_close(m_queue);
        mq_unlink(m_name.c_str());
        Drafting::TearDown();
    }
    void askForSession()
    {
        const std::string name = "/" + zr::toUtf8(getUniqueDbgUtilName(L"zlispdbgstartevent"));
        // Without O_CREAT this only opens a semaphore that exists already, so the program must
        // have made it by now.
        sem_t* const semaphore = sem_open(name.c_str(), 0);
        ASSERT_NE(semaphore, SEM_FAILED);
        sem_post(semaphore);
        sem_close(semaphore);
        for (int tries = 0; tries < 10; ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            wait(100);
        }
    }
    std::string message()
    {
        char text[1000];
        const ssize_t size = mq_receive(m_queue, text, sizeof text, nullptr);
        // An empty queue counts as a failed read and gives "", which the tests take for "nothing
        // was sent".
        return size < 0 ? "" : std::string(text, static_cast<std::size_t>(size));
    }

private:
    std::string m_name;
    mqd_t m_queue = -1;
};

// Registers itself as the host for as long as it lives, so a test needs just a local one, which is
// gone before TearDown.
struct Session : IListDebugSession {
    Session() { setLispDebugSessionHost(this); }
    ~Session() { setLispDebugSessionHost(nullptr); }
    bool isRunning() const override { return runs; }
    void start() override { runs = true; }
    void idle() override { ++idles; }
    bool runs = false;
    int idles = 0;
};
int commandsRun = 0;
} // namespace

TEST_F(ListDebugger, IsToldThatItsModuleIsMissing)
{
    wait(100);
    EXPECT_EQ(message(), "");
    askForSession();
    const std::string told = message();
    // The body starts behind the blank line: after "Content-Length: 20" and its four line end
    // characters that is 22, so a message of 42 characters has a body of 20.
    const std::size_t body = told.find("\r\n\r\n") + 4;
    EXPECT_TRUE(told.starts_with("Content-Length: " + std::to_string(told.size() - body) + "\r\n")) << told;
    EXPECT_NE(told.find("isn't installed"), told.npos) << told;
}

TEST_F(ListDebugger, BeginsASessionOfTheModule)
{
    zr::registered<ZrEdCommandStack>(L"ZORV_REGISTERED_COMMANDS")
        ->addCommand(L"DEBUGGER", L"SLDEBUG", L"SLDEBUG", 0, [] { ++commandsRun; });
    Session session;
    // The second point leaves LINE waiting for more, so the request comes in the middle of a
    // command.
    type("LINE 0,0 1,0\n");
    askForSession();
    EXPECT_FALSE(session.runs) << "a command runs";
    type("\n");
    EXPECT_TRUE(session.runs);
    EXPECT_EQ(commandsRun, 1);
    const int before = session.idles;
    type("\x1b");
    EXPECT_GT(session.idles, before);
    EXPECT_EQ(message(), "");
}

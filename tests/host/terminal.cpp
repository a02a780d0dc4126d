// The program at a terminal: what a person types, and what stands on the screen then.
#include <array>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <poll.h>
#include <pty.h>
#include <string>
#include <sys/ioctl.h>
#include <sys/wait.h>
#include <unistd.h>
#include <vector>

#include "support/temporary_folder.h"

namespace
{

// As much of a terminal as the program uses.
class Screen
{
public:
    explicit Screen(std::size_t columns) : m_columns(columns) {}

    // Bytes are taken one at a time and the state lies in the members, so an escape sequence that
    // two reads cut apart is still put together. While m_command holds something, even '\r' and
    // '\n' go to it.
    void take(char byte)
    {
        if (!m_command.empty() || byte == '\x1B')
            return takeCommand(byte);
        if (byte == '\r')
            m_column = 0;
        else if (byte == '\n')
            newRow();
        else
            put(byte);
    }

    std::string text() const
    {
        std::string all;
        for (const std::string& row : m_rows)
            all += row + "\n";
        return all;
    }
    // Lines that go on in the next row are whole.
    std::string beforeCaret() const
    {
        std::string all;
        // A row as wide as the screen is joined to the next one without a line break. With 40
        // columns, a prompt of 50 bytes fills one row and 10 places of the next, and reads as one
        // line.
        for (std::size_t i = 0; i < m_row; ++i)
            all += m_rows[i].size() == m_columns ? m_rows[i] : m_rows[i] + "\n";
        return all + m_rows[m_row].substr(0, m_column);
    }

private:
    void newRow()
    {
        // The column stays as it is, since only '\r' sets it back. A row is added just at the
        // bottom; after a move upwards the rows already there are entered again with their text.
        if (++m_row == m_rows.size())
            m_rows.emplace_back();
    }

    void put(char byte)
    {
        // The break comes with the byte after the last column, not with the last one itself. So 40
        // bytes followed by "\r\n" leave no empty row behind them.
        if (m_column == m_columns) {
            newRow();
            m_column = 0;
        }
        std::string& row = m_rows[m_row];
        // Fills up with blanks when the caret was moved to the right past the end of the text. The
        // row never gets shorter here, so writing over its start keeps its rest.
        row.resize(std::max(row.size(), m_column + 1), ' ');
        row[m_column++] = byte;
    }

    void takeCommand(char byte)
    {
        m_command += byte;
        // The '[' in second place is itself not below '@' and would end the sequence, hence the
        // least length of three. In "\x1B[12A" the digits and ';' lie below '@', and the 'A' ends
        // it.
        if (m_command.size() < 3 || byte < '@')
            return;
        // A missing number counts as one: "\x1B[A" gives 0 from atoi and so 1, "\x1B[3C" gives 3.
        // It must be read before the command is cleared. Sequences other than A, C and J are
        // swallowed without effect.
        const auto count = static_cast<std::size_t>(std::max(std::atoi(m_command.c_str() + 2), 1));
        m_command.clear();
        if (byte == 'A')
            m_row -= std::min(count, m_row);
        else if (byte == 'C')
            m_column += count;
        else if (byte == 'J') {
            // Drops what stands from the caret to the end of the screen: the rows below, then the
            // rest of this row. The text before the caret stays.
            m_rows.resize(m_row + 1);
            m_rows[m_row].resize(std::min(m_rows[m_row].size(), m_column));
        }
    }

    std::size_t m_columns, m_row = 0, m_column = 0;
    std::vector<std::string> m_rows{1};
    std::string m_command;
};

class AtTerminal : public testing::Test
{
protected:
    // The child gets the new terminal as its standard streams and becomes the program. Waiting for
    // the first prompt here lets each test type at once.
    AtTerminal()
    {
        const winsize size{24, columns, 0, 0};
        m_program = forkpty(&m_terminal, nullptr, nullptr, &size);
        if (m_program == 0) {
            execl(ZORV, ZORV, "-p", m_folder.path().c_str(), nullptr);
            // Reached only when execl fails. _exit keeps the copied test process from running its
            // own cleanup a second time.
            _exit(127);
        }
        EXPECT_TRUE(waitFor("Command: "));
    }

    ~AtTerminal() override
    {
        // After exitCode() there is no process left to end, and m_program is 0.
        if (m_program) {
            kill(m_program, SIGKILL);
            waitpid(m_program, nullptr, 0);
        }
        close(m_terminal);
    }

    void type(const std::string& keys)
    {
        EXPECT_EQ(write(m_terminal, keys.data(), keys.size()), std::ssize(keys));
    }

    // Bytes that came until nothing more did for so long.
    std::size_t listen(int milliseconds)
    {
        std::size_t all = 0;
        std::array<char, 4096> bytes;
        // Each arrival starts the wait anew, so the time is that of the silence, not of the whole
        // call. A read of nothing or an error, as when the program has gone, ends it too.
        for (pollfd output{m_terminal, POLLIN, 0}; poll(&output, 1, milliseconds) > 0;) {
            const auto count = read(m_terminal, bytes.data(), bytes.size());
            if (count <= 0)
                break;
            for (ssize_t i = 0; i < count; ++i)
                screen.take(bytes[static_cast<std::size_t>(i)]);
            all += static_cast<std::size_t>(count);
        }
        return all;
    }

    // The end must not be there already, or what was typed has yet to be read.
    bool waitFor(const std::string& end)
    {
        using namespace std::chrono;
        // Looks again after each 20 ms of silence, for 20 seconds at most. Only the text up to the
        // caret counts, so the end must be the last thing before it.
        for (const auto last = steady_clock::now() + 20s; steady_clock::now() < last;) {
            listen(20);
            if (screen.beforeCaret().ends_with(end))
                return true;
        }
        ADD_FAILURE() << "no \"" << end << "\" on the screen:\n" << screen.text();
        return false;
    }

    int exitCode()
    {
        int status = 0;
        // Setting m_program to 0 keeps the destructor from killing a number that may belong to
        // another process by then. An end by a signal gives -1.
        waitpid(std::exchange(m_program, 0), &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    }

    const std::string& folder() const { return m_folder.path(); } // of its settings

    // The program is told this width and the screen breaks its rows at it; both must agree, or the
    // rows drift apart.
    static constexpr unsigned short columns = 40;
    Screen screen{columns};

private:
    const TemporaryFolder m_folder;
    int m_terminal = -1;
    pid_t m_program = 0;
};

} // namespace

TEST_F(AtTerminal, DrawsLongPromptsOverThemselves)
{
    type("-LAYER\r");
    waitFor("]: ");
    type("xyz\x7Fw");
    waitFor("]: xyw");
    const std::string all = screen.text();
    // Both searches agree only if no second copy of the prompt was left above.
    EXPECT_EQ(all.find("[?/Make"), all.rfind("[?/Make")) << all;
    EXPECT_EQ(listen(300), 0u) << "something is drawn though nothing happens";
}

TEST_F(AtTerminal, KnowsTheKeysOfTerminals)
{
    type("LIEN\x1B[D\x1B[D"); // left, left
    // "EN" still stands to the right of the caret, which beforeCaret() leaves out.
    waitFor("Command: LI");
    // From the end, two deletions make LIEN into LI; X at the start gives XLI, and NE at the end
    // gives XLINE.
    type("\x1BOF\x7F\x7F\x1B[1~X\x1B[4~NE\r"); // end, home, end: XLINE
    waitFor("/Offset]: ");
    type("\x1B");
    waitFor("Command: ");
    type("LINE\r0,0\r\x1B[19~\x1BOR\x1B[57;9u\x1B[?1;2c1,1"); // F8, F3, and what no key sends
    waitFor("> 1,1");
    EXPECT_NE(screen.text().find("[Undo]:  <Ortho on>"), std::string::npos) << screen.text();
}

TEST_F(AtTerminal, TakesWordsForButtons)
{
    const std::string file = folder() + "/part.dwg";
    type("CIRCLE\r1,1\r1\r-WBLOCK\r" + file + "\r");
    waitFor("for objects: ");
    type("*\r");
    waitFor("Command: ");
    std::filesystem::resize_file(file, std::filesystem::file_size(file) * 6 / 10);
    type("OPEN\r" + file + "\r");
    waitFor("drawing]: "); // damaged: cancel, or recover it
    // No such choice, so the question comes again; "rec" is then enough for Recover.
    type("x\r");
    waitFor(": x\n[Cancel/Recover the drawing]: ");
    type("rec\r");
    waitFor("Command: ");
    EXPECT_NE(screen.text().find("was recovered"), std::string::npos) << screen.text();
    EXPECT_NE(screen.text().find("What stood there is lost."), std::string::npos) << screen.text();
}

TEST_F(AtTerminal, AnswersProgramsThatBeginWithADrawing)
{
    // The stream closes at the end of the statement, so the file is complete before NEW starts.
    std::ofstream(folder() + "/data/zorv/zorvdoc.lsp")
        << "(defun s::startup () (setq name (getstring \"Project: \") place (getpoint \"Place: \")) (princ))";
    type("NEW\r.\r");
    waitFor("Project: ");
    type("tunnel\r");
    waitFor("Place: ");
    type("3,4\r");
    waitFor("Command: ");
    type("(list name place)\r");
    waitFor("(\"tunnel\" (3.0 4.0 0.0))\n\nCommand: ");
}

TEST_F(AtTerminal, StopsLongWorkAndEnds)
{
    type("LINE\r0,0\r1,0\r\x03"); // nothing is long here, and all of it counts
    waitFor("Next point or [Undo]: 1,0\nNext point or [Undo]:\n*Cancel*\nCommand: ");
    type("DELAY\r");
    waitFor("milliseconds: ");
    // The delay of 30 seconds is longer than waitFor() has patience, so a prompt in time proves
    // that it was broken off.
    type("30000\r");
    waitFor(": 30000\n");
    // The prompt must come back with nothing behind it: what was typed before the break is
    // dropped.
    type("typed ahead\x03");
    waitFor("Command: ");
    type("DELAY\r");
    waitFor("milliseconds: ");
    type("30000\r\x03"); // a slow machine reads both at once
    waitFor("Command: ");
    type("QUIT\rY\r"); // without the line
    EXPECT_EQ(exitCode(), 0);
}

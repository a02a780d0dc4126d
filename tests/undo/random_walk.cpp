// Whatever was done can be undone to the start, byte for byte, and done again.
#include "support/Drafting.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbObject.h"

#include <map>
#include <random>

namespace
{

// What objects would write to a file; references by handle.
class Bytes : public ZrDbDwgFiler
{
public:
    // Asks objects for the form they have in a file, so that two drawings can be compared by what
    // saving them would store.
    int filerType() const override { return kFile; }
    std::string take()
    {
        // The buffer is longer than what was written; room() is the unused tail, which must go or
        // the bytes would differ by their padding. Call this once, after the last write: the write
        // pointers aren't set anew here.
        m_bytes.resize(m_bytes.size() - room());
        return std::move(m_bytes);
    }

protected:
    void writeId(ZrDbObjectId id) override { writeUInt(id.isNull() ? 0 : id.handle().value()); }
    ZrDbObjectId readId() override { return {}; }
    bool makeRoom(std::size_t size) override
    {
        // What is used has to be worked out before the resize, which changes the size it is taken
        // from. The resize may also move the buffer, so both pointers are set again. With 100
        // bytes used and 10 wanted, the new size is 100 + 256 * 2 = 612; with 1000 wanted it is
        // 2100.
        const std::size_t used = m_bytes.size() - room();
        m_bytes.resize(used + std::max<std::size_t>(size, 256) * 2);
        m_next = reinterpret_cast<unsigned char*>(m_bytes.data()) + used;
        m_end = reinterpret_cast<unsigned char*>(m_bytes.data()) + m_bytes.size();
        return true;
    }

private:
    std::string m_bytes;
};

using Objects = std::map<std::uint64_t, std::string>; // by handle

// Handles of the objects that differ.
std::string differences(const Objects& a, const Objects& b)
{
    std::string all;
    const auto addMissing = [&](const Objects& from, const Objects& other) {
        for (const auto& [handle, bytes] : from)
            if (const auto found = other.find(handle); found == other.end() || found->second != bytes)
                all += std::to_string(handle) + " ";
    };
    addMissing(a, b);
    // The second pass can only find handles that a lacks, since by then all of a is in b with the
    // same bytes. If the first pass finds something, what is only in b goes unlisted. An empty
    // result means equal.
    if (all.empty())
        addMissing(b, a);
    return all;
}

class RandomWalk : public Drafting
{
protected:
    Objects objects()
    {
        Objects all;
        ZrDbImpDatabase& drawing = *database()->imp();
        for (std::uint64_t handle = 1; handle < drawing.handseed(); ++handle) {
            // Handles are tried one by one up to the next free one. Those without an object that
            // opens are left out, so an object that is gone shows up as a missing handle.
            const ZrDbObjectPointer<ZrDbObject> object(drawing.find(handle));
            if (!object)
                continue;
            Bytes bytes;
            object->dwgOut(&bytes);
            all[handle] = bytes.take();
        }
        return all;
    }

    std::string somePoint()
    {
        // Only 13 * 13 = 169 points can come up, so objects often touch or coincide.
        return std::to_string(m_place(m_engine)) + "," + std::to_string(m_place(m_engine));
    }

    std::string someCommand()
    {
        // The whole table is built at each call: six numbers go into the points and four into
        // names and the scale before one more picks the command. Adding or changing an entry that
        // draws numbers therefore changes every later step of the walk. A name may well belong to
        // no block, and L may find nothing; the tests cancel what is left waiting.
        const std::string p = somePoint(), q = somePoint(), r = somePoint();
        const std::string commands[] = {
            "LINE\n" + p + "\n" + q + "\n" + r + "\n\n",
            "CIRCLE\n" + p + "\n2\n",
            "PLINE\n" + p + "\n" + q + "\nA\n" + r + "\n\n",
            "TEXT\n" + p + "\n1\n0\nword\n\n",
            "MOVE\nL\n\n" + p + "\n" + q + "\n",
            "COPY\nALL\n\n" + p + "\n" + q + "\n\n",
            "ROTATE\nL\n\n" + p + "\n30\n",
            "MIRROR\nL\n\n" + p + "\n" + q + "\nY\n",
            "ERASE\nC\n" + p + "\n" + q + "\n\n",
            "ERASE\nL\n\n",
            "OOPS\n",
            "-LAYER\nM\nL" + std::to_string(m_place(m_engine)) + "\nC\n3\n\n\n",
            "ZOOM\nE\n",
            "LTSCALE\n" + std::to_string(m_place(m_engine) + 1) + "\n",
            "OFFSET\n1\n" + p + "\n" + q + "\n\n",
            "EXPLODE\nL\n\n",
            "SPLINE\n" + p + "\n" + q + "\n" + r + "\n\n\n\n",
            "DIVIDE\n" + p + "\n3\n",
            "UCS\n" + p + "\n" + q + "\n\n",
            "-BLOCK\nB" + std::to_string(m_place(m_engine)) + "\n" + p + "\nL\n\n",
            "-INSERT\nB" + std::to_string(m_place(m_engine)) + "\n" + p + "\n\n\n\n",
            "U\n",
        };
        return commands[m_engine() % std::size(commands)];
    }

    // The seed is fixed, so a walk that fails comes again at the next run. Each test has its own
    // fixture and begins with the same numbers.
    std::mt19937 m_engine{5};
    std::uniform_int_distribution<int> m_place{0, 12};
};

} // namespace

TEST_F(RandomWalk, GoesBackToTheStartAndForthAgain)
{
    constexpr int rounds = 10, steps = 30;
    for (int round = 0; round < rounds; ++round) {
        newDrawing();
        const auto start = objects();
        std::string walk;
        for (int i = 0; i < steps; ++i) {
            const std::string command = someCommand();
            // Kept to be shown on failure: typed again, it repeats the walk.
            walk += command;
            type(command);
            cancel();
        }
        type("LINE\n0,0\n1,1\n\n"); // else redo would also bring back what a last U has taken
        const auto end = objects();
        // Far more than the walk has commands, so it goes back to the start wherever the walk has
        // ended.
        type("UNDO\n10000\n");
        ASSERT_EQ(differences(objects(), start), "") << walk;
        type("MREDO\nALL\n");
        ASSERT_EQ(differences(objects(), end), "") << walk;
        close();
    }
}

// Whatever is done between U and REDO: either that ends what can be redone, or all comes back as it was.
TEST_F(RandomWalk, GoesForthToWhatWasThereOrNotAtAll)
{
    constexpr int rounds = 10, steps = 40;
    int times = 0;
    for (int round = 0; round < rounds; ++round) {
        newDrawing();
        for (int i = 0; i < steps; ++i) {
            const std::string command = someCommand(), meanwhile = someCommand();
            // A second U would leave REDO another command to bring back than the one compared with
            // here.
            if (meanwhile == "U\n")
                continue;
            type(command);
            cancel();
            const auto before = objects();
            // The answer isn't used; the call is there so that the checks below see only what is
            // said from here on.
            said();
            type("U\n" + meanwhile);
            cancel();
            type("REDO\n");
            // Either the command in between has ended what could be redone, or there was nothing
            // to undo. Both are allowed, and there is nothing to compare.
            if (hasSaid("nothing to redo") || hasSaid("nothing to undo"))
                continue;
            ++times;
            ASSERT_EQ(differences(objects(), before), "") << command << "U\n" << meanwhile;
        }
        close();
    }
    // Without this the test would also pass if every step had been skipped.
    EXPECT_GT(times, rounds);
}

/*
 * Writes long rows of entities with several workers and keeps their order in the file. Each Piece
 * writes the plain lines of its row into a buffer of its own, side by side with the others. Then
 * one thread passes the buffers on in turn and has the rest written in between.
 */
#include "database/exchange/written_lines.h"

#include <algorithm>
#include <deque>
#include <vector>

#include "database/exchange/object_writer.h"
#include "database/rows_of_lines.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbLine.h"
#include "pal/stopping.h"
#include "pal/workers.h"

namespace zr
{
namespace
{

// A row of entities that one worker writes.
class Piece
{
public:
    Piece(const GroupWriter& whole, const ObjectWriter& objects) : m_out(whole, {}), m_objects(m_out, objects)
    {
    }

    void write(std::span<ZrDbStub* const> row)
    {
        m_row = row;
        m_out.clear();
        m_sizes.assign(row.size(), 0);
        readRow(row, [&](std::size_t i, const ZrDbLine& line) {
            if (line.isA() != ZrDbLine::desc() || line.imp()->extras())
                return;
            const std::size_t begin = m_out.written().size();
            m_objects.writeLine(line, *row[i]);
            m_sizes[i] = m_out.written().size() - begin;
        });
    }

    void passOn(GroupWriter& out, const std::function<void(ZrDbStub&)>& writeOther) const
    {
        // Neighboring lines are joined into one range. Sizes of 40, 50, 0 and 30 add bytes 0 to
        // 90, then call writeOther for the third, then add 90 to 120.
        std::size_t begin = 0, end = 0;
        for (std::size_t i = 0; i < m_row.size(); ++i) {
            end += m_sizes[i];
            if (m_sizes[i])
                continue;
            out.add(m_out, begin, end);
            begin = end;
            writeOther(*m_row[i]);
        }
        out.add(m_out, begin, end);
    }

private:
    GroupWriter m_out;
    ObjectWriter m_objects;
    std::span<ZrDbStub* const> m_row;
    std::vector<std::size_t> m_sizes; // of what was written of each; 0: it is something else
};

} // namespace

void writeWithLinesAhead(GroupWriter& out, const ObjectWriter& objects, std::span<ZrDbStub* const> entities,
                         const std::function<void(ZrDbStub&)>& writeOther)
{
    constexpr std::size_t few = 1024, most = 1 << 16; // fewer are written before the workers have begun
    // A deque doesn't move its elements as it grows, and m_objects in a Piece is built on the
    // m_out beside it. Pieces are kept for the next round.
    std::deque<Piece> pieces;
    while (entities.size() >= few && !isStopped()) {
        const std::vector<std::size_t> rows = rowsOf(entities, most);
        while (pieces.size() < rows.size() - 1)
            pieces.emplace_back(out, objects);
        parallel(rows.size() - 1, [&](std::size_t number) {
            pieces[number].write(entities.subspan(rows[number], rows[number + 1] - rows[number]));
        });
        for (std::size_t number = 0; number + 1 < rows.size(); ++number)
            pieces[number].passOn(out, writeOther);
        entities = entities.subspan(rows.back());
    }
    // Short rests and what a stop has left over come here, so writeOther has to take plain lines
    // as well.
    for (ZrDbStub* const each : entities)
        writeOther(*each);
}

} // namespace zr

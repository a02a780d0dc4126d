// Keeps the data of objects in memory: old states for undo, and copies within one drawing.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "database/ZrDbDwgFiler.h"

class ZrDbDwgUndoFiler : public ZrDbDwgFiler
{
public:
    explicit ZrDbDwgUndoFiler(FilerType type = kUndo) : m_type(type) {}
    static std::unique_ptr<ZrDbDwgUndoFiler> make_unique();

    int filerType() const override { return m_type; }

    void beginWriting(); // from empty on
    const unsigned char* data() const { return m_bytes.data(); }
    std::size_t size() const { return static_cast<std::size_t>(m_next - m_bytes.data()); }
    void beginReading(const unsigned char* bytes, std::size_t size); // they stay the caller's
    std::span<const unsigned char> readSpan(std::size_t size); // passes over bytes; none when there are less
    void rewind() { beginReading(m_bytes.data(), size()); }    // reads what was written

protected:
    void writeId(ZrDbObjectId id) override { writeBytes(&id, sizeof id); }
    ZrDbObjectId readId() override;
    bool makeRoom(std::size_t size) override;

private:
    FilerType m_type;
    bool m_reading = false;
    std::vector<unsigned char> m_bytes;
};

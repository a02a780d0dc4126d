// Storage that grows without ever moving or copying what it holds.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <type_traits>
#include <vector>

namespace zr
{

// Records by number. Numbers of freed records are given out again.
template <class T, std::size_t chunkSize = 1 << 14> class Slots
{
    static_assert(std::is_trivially_copyable_v<T>); // memory becomes records by being written to

public:
    std::uint32_t add(const T& value)
    {
        const std::uint32_t index = take();
        (*this)[index] = value;
        return index;
    }
    // Numbers of records that the caller has to write: until then there is nothing.
    std::uint32_t take()
    {
        if (!m_free.empty()) {
            const auto index = m_free.back();
            m_free.pop_back();
            if (m_free.empty() && m_free.capacity() > chunkSize)
                m_free = {};
            return index;
        }
        if (m_count % chunkSize == 0)
            m_chunks.emplace_back(static_cast<T*>(::operator new(chunkSize * sizeof(T), alignment)));
        return m_count++;
    }
    std::vector<std::uint32_t> take(std::size_t count)
    {
        std::vector<std::uint32_t> taken(count);
        for (std::uint32_t& each : taken)
            each = take();
        return taken;
    }
    void free(std::uint32_t index) { m_free.push_back(index); }

    T& operator[](std::size_t index) { return m_chunks[index / chunkSize][index % chunkSize]; }
    const T& operator[](std::size_t index) const { return m_chunks[index / chunkSize][index % chunkSize]; }
    std::size_t size() const { return m_count; } // freed ones included
    std::size_t used() const { return m_count - m_free.size(); }
    template <class Visit> void forEach(Visit visit) const
    {
        std::size_t left = m_count;
        for (const auto& chunk : m_chunks) {
            const std::size_t count = left < chunkSize ? left : chunkSize;
            for (std::size_t i = 0; i < count; ++i)
                visit(chunk[i]);
            left -= count;
        }
    }
    std::size_t bytes() const { return m_chunks.size() * chunkSize * sizeof(T) + m_free.capacity() * 4; }

private:
    static constexpr std::align_val_t alignment{alignof(T)};
    struct Free {
        void operator()(T* chunk) const { ::operator delete(chunk, alignment); }
    };
    std::vector<std::unique_ptr<T[], Free>> m_chunks;
    std::vector<std::uint32_t> m_free;
    std::uint32_t m_count = 0;
};

// Runs of 32-bit words. A run lies in one piece; its address stays good until the arena is packed.
class Arena
{
public:
    static constexpr std::size_t chunkWords = 1 << 20;

    std::uint64_t add(const std::uint32_t* words, std::size_t count)
    {
        const std::uint64_t address = take(count);
        std::copy_n(words, count, at(address));
        return address;
    }
    std::uint64_t take(std::size_t count) // words that the caller has to write
    {
        if (m_chunks.empty() || m_chunks.back().used + count > m_chunks.back().size) {
            const auto size = count > chunkWords ? count : chunkWords;
            m_chunks.push_back({std::make_unique_for_overwrite<std::uint32_t[]>(size), size, 0});
        }
        auto& chunk = m_chunks.back();
        const auto address = (static_cast<std::uint64_t>(m_chunks.size() - 1) << 32) | chunk.used;
        chunk.used += count;
        return address;
    }
    std::uint32_t* at(std::uint64_t address) { return &m_chunks[address >> 32].words[address & 0xFFFFFFFF]; }
    const std::uint32_t* at(std::uint64_t address) const
    {
        return &m_chunks[address >> 32].words[address & 0xFFFFFFFF];
    }
    std::size_t words() const
    {
        std::size_t sum = 0;
        for (const auto& chunk : m_chunks)
            sum += chunk.used;
        return sum;
    }
    std::size_t bytes() const
    {
        std::size_t sum = 0;
        for (const auto& chunk : m_chunks)
            sum += chunk.size * 4;
        return sum;
    }

private:
    struct Chunk {
        std::unique_ptr<std::uint32_t[]> words;
        std::size_t size, used;
    };
    std::vector<Chunk> m_chunks;
};

} // namespace zr

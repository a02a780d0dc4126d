#pragma once

#include <cstddef>
#include <future>
#include <string>
#include <vector>

// Bytes that workers compress in pieces while more of them are still being written.
class PackedStream
{
public:
    std::string bytes; // the newest; write at the end, then call passOn

    void passOn()
    {
        if (bytes.size() >= pieceSize)
            pack(false);
    }
    std::string finish(); // all of them as one zlib stream

private:
    struct Piece {
        std::string packed;
        unsigned long sum;
        std::size_t size;
    };
    static constexpr std::size_t pieceSize = 1 << 20;

    static Piece packed(const std::string& bytes, bool isLast);
    void pack(bool isLast);

    std::vector<std::future<Piece>> m_pieces;
};

#include "plotters/packed_stream.h"

#include "pal/workers.h"

#include <utility>

#include <zlib.h>

// The quickest level: pages of many lines shrink to a third with it, and hardly further.
PackedStream::Piece PackedStream::packed(const std::string& bytes, bool isLast)
{
    constexpr int withoutFrame = -MAX_WBITS, usualMemory = 8;
    constexpr uLong mark = 16; // that a piece which isn't the last one ends with
    z_stream stream = {};
    if (deflateInit2(&stream, Z_BEST_SPEED, Z_DEFLATED, withoutFrame, usualMemory, Z_DEFAULT_STRATEGY) !=
        Z_OK)
        return {};
    const auto size = static_cast<uLong>(bytes.size());
    std::string packed(deflateBound(&stream, size) + mark, '\0');
    const auto data = reinterpret_cast<const Bytef*>(bytes.data());
    stream.next_in = const_cast<Bytef*>(data);
    stream.avail_in = static_cast<uInt>(size);
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, isLast ? Z_FINISH : Z_SYNC_FLUSH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return {std::move(packed), adler32(adler32(0, nullptr, 0), data, static_cast<uInt>(size)), bytes.size()};
}

void PackedStream::pack(bool isLast)
{
    m_pieces.push_back(
        zr::ahead([piece = std::exchange(bytes, std::string()), isLast] { return packed(piece, isLast); }));
    bytes.reserve(pieceSize + pieceSize / 8);
}

std::string PackedStream::finish()
{
    pack(true);
    std::string all("\x78\x01", 2); // its frame: how it's compressed before, the sum of all bytes behind
    uLong sum = adler32(0, nullptr, 0);
    for (auto& each : m_pieces) {
        const Piece piece = each.get();
        all += piece.packed;
        sum = adler32_combine(sum, piece.sum, static_cast<z_off_t>(piece.size));
    }
    for (const int shift : {24, 16, 8, 0})
        all += static_cast<char>(sum >> shift & 0xFF);
    m_pieces.clear();
    return all;
}

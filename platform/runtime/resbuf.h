// Lists of typed values, as commands, scripts and applications hand them around.
#pragma once

#include <cstdint>

// Names an entity or a selection set in a list. The second word proves that the first is ours.
struct zds_name {
    std::int64_t word[2];

    std::int64_t& operator[](int i) { return word[i]; }
    const std::int64_t& operator[](int i) const { return word[i]; }
    bool operator==(const zds_name&) const = default;
};

struct zds_binary {
    short length;
    char* bytes;
};

union zds_u_val {
    double realValue;
    double pointValue[3];
    short shortValue;
    std::int32_t longValue;
    std::int64_t int64Value;
    wchar_t* stringValue; // belongs to the item
    zds_name nameValue;
    zds_binary binaryValue;
};

struct resbuf {
    resbuf* next;
    short restype; // one of the codes below, or a group code of the exchange format
    zds_u_val value;
};

enum : short {
    RTREAL = 5001,
    RTPOINT = 5002,
    RTSHORT = 5003,
    RTANG = 5004,
    RTSTR = 5005,
    RTENAME = 5006,
    RTPICKS = 5007,
    RTORINT = 5008,
    RT3DPOINT = 5009,
    RTLONG = 5010,
    RTVOID = 5014,
    RTINT64 = 5031
};

namespace ItemType
{
inline constexpr short None = 5000;
inline constexpr short ListBegin = 5016;
inline constexpr short ListEnd = 5017;
inline constexpr short Dot = 5018; // what follows is the rest of the list: (0 . "CIRCLE")
inline constexpr short Nil = 5019;
inline constexpr short True = 5021;
inline constexpr short Buffer = 5023;
inline constexpr short Callback = 5035;
} // namespace ItemType

// What requests and list functions answer.
namespace ListStatus
{
inline constexpr int Normal = 5100;
inline constexpr int None = 5000; // the user answered with Enter
inline constexpr int Text = 5005; // the user typed one while he dragged something
inline constexpr int Interrupted = 5027;
inline constexpr int Error = -5001;
inline constexpr int Cancelled = -5002;
inline constexpr int Rejected = -5003; // cannot run now
inline constexpr int Failed = -5004;
inline constexpr int Keyword = -5005;
inline constexpr int Truncated = -5008;
} // namespace ListStatus

/*
 * Puts a filter before the buffer of std::cout that drops what a thread prints while Silence is in
 * force for it, and hands on the rest. Silence counts per thread, so others go on printing
 * meanwhile.
 */
#include "kernel/guard/silence.h"

#include <iostream>
#include <streambuf>

namespace zr::kernel
{
namespace
{
// Hands on all that others print.
class Filter : public std::streambuf
{
public:
    explicit Filter(std::streambuf& output) : m_output(output) {}

private:
    int_type overflow(int_type character) override
    {
        const bool isDropped =
            Silence::isInForce() || traits_type::eq_int_type(character, traits_type::eof());
        // Dropped text is reported as written, or else std::cout would go into an error state and
        // refuse later output.
        return isDropped ? traits_type::not_eof(character)
                         : m_output.sputc(traits_type::to_char_type(character));
    }
    std::streamsize xsputn(const char* text, std::streamsize count) override
    {
        return Silence::isInForce() ? count : m_output.sputn(text, count);
    }
    int sync() override { return Silence::isInForce() ? 0 : m_output.pubsync(); }

    std::streambuf& m_output;
};
} // namespace

void silenceKernel()
{
    if (std::streambuf* const output = std::cout.rdbuf())
        std::cout.rdbuf(new Filter(*output)); // it is written to until the program has ended
}
} // namespace zr::kernel

/*
 * Appends numbered lines to a text file, indented by how deeply the traced scopes are nested. A
 * ZrGiTrace object stands for one scope: its constructor logs and indents, its destructor takes
 * the indent back.
 */
#include "modules/graphics/ZrGiTrace.h"

#include <fstream>

#include "runtime/utf8.h"
#include "runtime/ZrString.h"

namespace
{
struct Channel {
    const char* file;
    int depth = 0, written = 0;
} channels[] = {{"zrgitraceocttree.txt"}};

// Null for other channels, which makes tracing to them do nothing.
Channel* channelOf(int number)
{
    return number == ZrGiTrace::channel ? &channels[number] : nullptr;
}

void write(int number, const ZrString& text)
{
    constexpr int spaces = 2;
    Channel* const channel = channelOf(number);
    if (!channel)
        return;
    // The file is opened and closed for each line, so earlier lines are already in it if the
    // program breaks off. At depth 2 a line starts with four spaces; a depth below 0 counts as 0.
    std::ofstream file(channel->file, std::ios::app);
    if (file)
        file << std::string(static_cast<std::size_t>(std::max(channel->depth, 0) * spaces), ' ') << '#'
             << channel->written++ << ' ' << zr::toUtf8(text) << '\n';
}
} // namespace

ZrGiTrace::ZrGiTrace(const wchar_t* caption, int channel, const wchar_t* detail, int number)
    : m_channel(channel)
{
    // Logged before the indent, so the caption stands one level above what follows in its scope.
    log(caption, channel, detail, number);
    indent(channel);
}

ZrGiTrace::~ZrGiTrace()
{
    unindent(m_channel);
}

void ZrGiTrace::log(const wchar_t* caption, int channel, const wchar_t* detail, int number)
{
    write(channel, ZrString::format(L"%ls : %ls(%d)", caption, detail, number));
}

void ZrGiTrace::message(const wchar_t* caption, double value) const
{
    write(m_channel, ZrString::format(L"%ls = (%f) ", caption, value));
}

void ZrGiTrace::message(const wchar_t* caption, int value) const
{
    write(m_channel, ZrString::format(L"%ls = (%d) ", caption, value));
}

void ZrGiTrace::indent(int channel)
{
    if (Channel* const found = channelOf(channel))
        ++found->depth;
}

void ZrGiTrace::unindent(int channel)
{
    if (Channel* const found = channelOf(channel))
        --found->depth;
}

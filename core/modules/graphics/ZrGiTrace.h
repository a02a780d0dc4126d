// Writes down how calls nest: numbered lines in a text file of the current folder, for whoever looks for a
// fault in what he draws. A line that can't be written is left out.
#pragma once

class ZrGiTrace
{
public:
    static constexpr int channel = 0; // the only one

    // The line of a call; those that follow are indented while the object lives.
    ZrGiTrace(const wchar_t* caption, int channel, const wchar_t* detail, int number);
    ~ZrGiTrace();
    ZrGiTrace(const ZrGiTrace&) = delete;
    ZrGiTrace& operator=(const ZrGiTrace&) = delete;

    void message(const wchar_t* caption, double value) const;
    void message(const wchar_t* caption, int value) const;

    static void log(const wchar_t* caption, int channel, const wchar_t* detail, int number);
    static void indent(int channel);
    static void unindent(int channel);

private:
    const int m_channel;
};

// What a script prints. It goes to its file in large pieces, but never stays behind for more than a moment,
// so that whoever follows it sees how far a long command is; a crash leaves each line that led to it.
#pragma once

#include <condition_variable>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

class Transcript
{
public:
    Transcript();
    ~Transcript();
    Transcript(const Transcript&) = delete;
    Transcript& operator=(const Transcript&) = delete;

    void print(std::wstring_view line);
    static void catchUp(); // before others print, or somebody is waited for

private:
    void follow();

    std::string m_text; // kept for the next line: a script prints millions
    std::mutex m_mutex;
    std::condition_variable m_ends;
    bool m_hasEnded = false;
    std::thread m_follower;
};

/*
 * Reaches other programs of the same user through POSIX named semaphores and message queues.
 * Either is given up when it belongs to another user. A semaphore given up leaves a null handle:
 * then wait returns at once and tryWait says false.
 */
#include "pal/links.h"

#include "runtime/utf8.h"

#include <fcntl.h>
#include <mqueue.h>
#include <semaphore.h>
#include <sys/stat.h>
#include <unistd.h>

namespace zr
{
namespace
{
constexpr mode_t OwnerOnly = S_IRUSR | S_IWUSR;

std::string systemName(const wchar_t* name)
{
    return "/" + toUtf8(name);
}
} // namespace

NamedSemaphore::NamedSemaphore(const wchar_t* name) : m_name(systemName(name))
{
    // The count of 0 holds for a new semaphore; one that exists keeps its count.
    sem_t* semaphore = sem_open(m_name.c_str(), O_CREAT, OwnerOnly, 0);
    m_semaphore = semaphore == SEM_FAILED ? nullptr : semaphore;
    // Somebody else may have guessed the name.
    struct stat file {
    };
    // On Linux "/x" lies as "/dev/shm/sem.x", hence the slash is cut off.
    const std::string path = "/dev/shm/sem." + m_name.substr(1);
    if (m_semaphore && (stat(path.c_str(), &file) != 0 || file.st_uid != geteuid())) {
        sem_close(semaphore);
        m_semaphore = nullptr;
    }
}

NamedSemaphore::~NamedSemaphore()
{
    if (!m_semaphore)
        return;
    sem_close(static_cast<sem_t*>(m_semaphore));
    sem_unlink(m_name.c_str());
}

bool NamedSemaphore::tryWait()
{
    return m_semaphore && sem_trywait(static_cast<sem_t*>(m_semaphore)) == 0;
}

void NamedSemaphore::wait()
{
    while (m_semaphore && sem_wait(static_cast<sem_t*>(m_semaphore)) != 0)
        ; // a signal of the system came between
}

void NamedSemaphore::signal()
{
    if (m_semaphore)
        sem_post(static_cast<sem_t*>(m_semaphore));
}

bool sendToQueue(const wchar_t* name, const std::string& message)
{
    // Nothing is created here, so without an existing queue this fails; a full queue makes mq_send
    // fail instead of block.
    const mqd_t queue = mq_open(systemName(name).c_str(), O_WRONLY | O_NONBLOCK);
    if (queue < 0)
        return false;
    struct stat file {
    };
    const bool isOwn = fstat(queue, &file) == 0 && file.st_uid == geteuid();
    const bool isSent = isOwn && mq_send(queue, message.data(), message.size(), 0) == 0;
    mq_close(queue);
    return isSent;
}
} // namespace zr

#include "engine/io/LocalRead.h"

#include "engine/io/Threads.h"

namespace
{

bool s_isDeterministic = true;
std::optional<std::string> s_heldPart;
std::vector<std::shared_ptr<LocalRead>> s_held;

} // namespace

std::shared_ptr<LocalRead> LocalRead::Start(std::string path, std::function<void()> read,
                                            std::function<void()> done)
{
    const auto self = std::make_shared<LocalRead>();
    self->m_path = std::move(path);
    self->m_read = std::move(read);
    self->m_done = std::move(done);
    if (!s_isDeterministic)
    {
        Threads::Run(
            [self]
            {
                self->Read();
                MainThread::Post([self] { self->Finish(); });
            });
        return self;
    }
    Threads::Run([self] { self->Read(); });
    MainThread::Post(
        [self]
        {
            if (s_heldPart && self->m_path.find(*s_heldPart) != std::string::npos)
                s_held.push_back(self);
            else
                self->Finish();
        });
    return self;
}

void LocalRead::Finish()
{
    Read();
    if (const auto done = std::exchange(m_done, nullptr))
        done();
}

void LocalRead::SetDeterministic(bool isDeterministic)
{
    s_isDeterministic = isDeterministic;
}

bool LocalRead::isDeterministic()
{
    return s_isDeterministic;
}

void LocalRead::Hold(std::string partOfPath)
{
    s_heldPart = std::move(partOfPath);
}

void LocalRead::LetGo()
{
    s_heldPart.reset();
    for (auto& read : std::exchange(s_held, {}))
        MainThread::Post([read = std::move(read)] { read->Finish(); });
}

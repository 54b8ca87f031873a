#include "engine/objects/CallbackBase.h"

namespace
{
bool Lives(const Ref<CallbackListener>& entry)
{
    return entry && !entry->gone();
}
} // namespace

CallbackBase& CallbackBase::operator=(CallbackBase&& other) noexcept
{
    Ref<List> list = std::move(other.m_list);
    Clear();
    m_list = std::move(list);
    return *this;
}

void CallbackBase::List::Add(Ref<CallbackListener> listener)
{
    if (places)
        (*places)[listener->key()].push_back(entries.size());
    entries.push_back(std::move(listener));
}

Ref<CallbackListener> CallbackBase::List::Take(const CallbackListener& like)
{
    constexpr std::size_t c_many = 64;
    const auto fits = [&](std::size_t i) { return entries[i] && entries[i]->Equals(like); };
    if (!places && entries.size() < c_many)
    {
        for (std::size_t i = entries.size(); i-- > 0;)
            if (fits(i))
                return TakeAt(i);
        return nullptr;
    }
    if (!places)
    {
        places = std::make_unique<Places>();
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (entries[i])
                (*places)[entries[i]->key()].push_back(i);
    }
    const auto found = places->find(like.key());
    if (found == places->end())
        return nullptr;
    std::vector<std::size_t>& same = found->second;
    const auto at = std::find_if(same.rbegin(), same.rend(), fits);
    if (at == same.rend())
        return nullptr;
    const std::size_t place = *at;
    same.erase(std::next(at).base());
    if (same.empty())
        places->erase(found);
    return TakeAt(place);
}

Ref<CallbackListener> CallbackBase::List::TakeAt(std::size_t place)
{
    Ref<CallbackListener> taken = std::move(entries[place]);
    if (walking > 0)
        return taken;
    if (!places)
        entries.erase(entries.begin() + place);
    else if (++gaps > entries.size() / 2)
        Tidy();
    return taken;
}

void CallbackBase::List::Tidy()
{
    places = nullptr;
    gaps = 0;
    // What goes may add or remove in its turn, so it ends after the list is in order again.
    std::vector<Ref<CallbackListener>> old = std::exchange(entries, {});
    for (Ref<CallbackListener>& entry : old)
        if (Lives(entry))
            entries.push_back(std::move(entry));
}

void CallbackBase::Add(Ref<CallbackListener> listener)
{
    if (!listener)
        return;
    if (!m_list)
        m_list = New<List>();
    m_list->Add(std::move(listener));
}

void CallbackBase::Add(const CallbackBase& other)
{
    if (!other.m_list)
        return;
    // By index: the other one may be this one.
    for (std::size_t i = 0, count = other.m_list->entries.size(); i < count; ++i)
        if (Ref<CallbackListener> entry = other.m_list->entries[i]; Lives(entry))
            Add(std::move(entry));
}

void CallbackBase::Remove(const CallbackListener& like)
{
    if (Ref<List> list = m_list)
        Ref<CallbackListener> removed = list->Take(like); // its end may change the list again
}

void CallbackBase::Remove(const CallbackBase& other)
{
    if (other.m_list)
        for (const Ref<CallbackListener>& entry : std::vector(other.m_list->entries))
            if (entry)
                Remove(*entry);
}

void CallbackBase::Clear()
{
    Ref<List> list = std::move(m_list);
    if (list && list->walking)
        for (std::size_t i = 0; i < list->entries.size(); ++i)
            Ref<CallbackListener> removed = std::move(list->entries[i]);
}

bool CallbackBase::empty() const
{
    return !m_list || std::none_of(m_list->entries.begin(), m_list->entries.end(), Lives);
}

Ref<ScriptFunction> CallbackBase::single() const
{
    std::vector<Ref<ScriptFunction>> functions;
    return ScriptFunctions(functions) && functions.size() == 1 ? functions[0] : nullptr;
}

bool CallbackBase::ScriptFunctions(std::vector<Ref<ScriptFunction>>& list) const
{
    bool all = true;
    if (!m_list)
        return all;
    for (const Ref<CallbackListener>& entry : m_list->entries)
    {
        if (!Lives(entry))
            continue;
        if (Ref<ScriptFunction> function = entry->scriptFunction())
            list.push_back(std::move(function));
        else
            all = false;
    }
    return all;
}

CallbackBase::Walk::Walk(const CallbackBase& of) : m_list(of.m_list)
{
    if (!m_list)
        return;
    ++m_list->walking;
    m_end = m_list->entries.size();
}

CallbackBase::Walk::~Walk()
{
    if (!m_list || --m_list->walking > 0)
        return;
    if (!std::all_of(m_list->entries.begin(), m_list->entries.end(), Lives))
        m_list->Tidy();
}

CallbackListener* CallbackBase::Walk::Next()
{
    while (m_next < m_end)
        if (m_now = m_list->entries[m_next++]; Lives(m_now))
            return m_now;
    return nullptr;
}

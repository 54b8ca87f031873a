#pragma once

#include "client/assets/AssetInternalLoader.h"

namespace AssetManagement
{

/// Brings its owner a copy of a template: out of a pool, else of a template that is loaded, else as soon as it is
/// loaded. What a newer `Start`, `Drop` or the owner's end has overtaken never comes, and leaves nothing behind.
///
///     ObjectLoad m_load{this};
///     m_load.Start({.name = path, .pool = GopManager::Effect}, [this](SceneObject* effect) { Show(effect); });
///     ObjectLoad::GiveBack(effect, GopManager::Effect, path);
///
/// Routines may wait with `while (m_load.isLoading()) co_await NextFrame();`.
class ObjectLoad
{
public:
    struct Wish
    {
        std::string name; ///< of the template; its copies lie in the pool under it
        const char* pool =
            nullptr; ///< one of `GopManager`; a pooled object comes inactive, and stands at the parent
        Transform* parent = nullptr; ///< when that ends, nothing comes
        bool atOnce = false;         ///< copies a template that is loaded in this call, not in a later frame
    };
    using Ready = std::function<void(SceneObject*)>;

    explicit ObjectLoad(Counted* owner) : m_owner(owner) {}
    ObjectLoad(const ObjectLoad&) = delete;
    ~ObjectLoad() { Drop(); }

    /// Calls once, with null when there is no such template; maybe before it returns. `error` then says why.
    void Start(const Wish& wish, Ready onReady);
    void Drop();
    bool isLoading() const { return m_running != nullptr; }
    const std::string& error() const { return m_error; }
    /// While it loads, for its progress.
    AssetInternalLoader* loader() const { return m_running ? m_running->loader.get() : nullptr; }

    /// Gives the copy at once if one lies in the pool or, with `atOnce`, the template is loaded; else null.
    static SceneObject* Take(const Wish& wish);
    /// Into the pool; without a pool or a name, the object ends.
    static void GiveBack(SceneObject* object, const char* pool = nullptr, const std::string& name = {});

private:
    struct Running : Counted
    {
        void OnComplete(AssetInternalLoader* loader);

        ObjectLoad* load; ///< null once it is dropped
        Weak<Counted> owner;
        Ref<AssetInternalLoader> loader;
        std::optional<Ref<Transform>> parent;
        Ready onReady;
    };

    Weak<Counted> m_owner;
    Ref<Running> m_running;
    std::string m_error;
};

} // namespace AssetManagement

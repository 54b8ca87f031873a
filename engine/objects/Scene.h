#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"

/// A tree of scene objects that is loaded and closed as a whole.
class Scene : public Asset
{
    REGISTERED(Scene)

public:
    std::string path; ///< under which it was loaded; empty for one made by code

    bool isLoaded() const { return m_loaded; }
    std::vector<Ref<SceneObject>> rootObjects() const;

    /// What other layers keep with a scene, such as its fog. Made at first use, read by content under the
    /// name that `Scenes::RegisterData` gave it.
    template <class T>
    T& Data()
    {
        return static_cast<T&>(Data(ClassOf<T>()));
    }
    Counted& Data(const Class& kind);

private:
    friend class SceneObject;
    friend class SceneLoad;
    friend class Scenes;
    friend class Transform;

    Siblings m_roots;
    std::map<const Class*, Ref<Counted>> m_data;
    bool m_loaded = true;
};

/// Loading or unloading a scene. Never over inside the call that began it.
class SceneOperation : public Waitable
{
    REGISTERED(SceneOperation)

public:
    bool done() const { return m_done; }
    float progress() const { return m_progress; }
    /// None until it is done, and when it failed.
    Scene* scene() const { return m_scene; }
    /// Why no scene came.
    const std::string& error() const { return m_error; }
    Action<SceneOperation*> onDone;

    bool Advance() override { return !m_done; }

private:
    friend class Scenes;

    std::function<bool(SceneOperation&)> m_step; ///< false once it is over
    Ref<Scene> m_scene;
    std::string m_error;
    float m_progress = 0;
    bool m_done = false;
};

/// What a scene is made from. The layer that reads content fills it in.
class SceneContent : public Counted
{
public:
    /// False while it is still on its way.
    virtual bool Ready(float& progress) = 0;
    virtual std::string error() const = 0;
    /// Reads the scene's own data and makes its root objects, outside all scenes; the caller moves them in.
    virtual std::vector<Ref<SceneObject>> Make(Scene& scene) = 0;
};

/// All open scenes, in load order, and the one that stays open: that of the persistent objects.
class Scenes
{
public:
    REGISTERED_VALUE(Scenes)

    /// Gives the content of a scene by name or path; none when this source does not have it.
    using Source = std::function<Ref<SceneContent>(const std::string& name)>;
    static void AddSource(Source source);
    static void RegisterData(std::string key, const Class& kind);
    static const std::map<std::string, const Class*>& dataKinds();

    /// An empty one. It becomes the active scene only when it is the first.
    static Scene* Create(std::string name);
    /// Without `additive` every other scene closes.
    static Ref<SceneOperation> Load(std::string name, bool additive = false);
    static Ref<SceneOperation> Load(Ref<SceneContent> content, std::string name, bool additive = false);
    /// None for the last scene, which cannot be unloaded.
    static Ref<SceneOperation> Unload(Scene* scene);

    static int count();
    static Scene* At(int index);
    static Scene* Find(std::string_view name);
    static Scene* active();
    static bool SetActive(Scene* scene);

    /// Keeps the object's root, with all below it, when its scene closes.
    static void Persist(SceneObject* object);
    static Scene* persistent();

    static Action<Scene*, bool> onLoaded; ///< the second value tells an additive load
    static Action<Scene*> onUnloaded;
    static Action<Scene*, Scene*> onActiveChanged; ///< the old one, the new one

    /// Look-ups in all scenes pass over inactive objects. The active scene comes first, then the others in
    /// load order, then the persistent objects.
    static SceneObject* FindObject(std::string_view nameOrPath);
    static SceneObject* FindWithTag(std::string_view tag);
    static std::vector<Ref<SceneObject>> FindAllWithTag(std::string_view tag);
    static Component* FindComponent(const Class& kind);
    static std::vector<Ref<Component>> FindComponents(const Class& kind);
    template <class T>
    static T* FindComponent()
    {
        return detail::Target<T>(detail::HandleOf(FindComponent(ClassOf<T>())));
    }

    /// Every object of every scene, inactive ones too. The visit must leave them where they are.
    static void ForEachObject(const std::function<void(SceneObject&)>& visit);

    static void AdvanceOperations();
    /// Closes everything, the persistent objects last.
    static void CloseAll();

private:
    static void Empty(Scene& scene);
    static void Close(Scene& scene);
    static void Place(const std::vector<Ref<SceneObject>>& roots, Scene& scene);
};

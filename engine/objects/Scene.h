#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"

/// Tree of scene objects that is loaded and closed as a whole.
class Scene : public Asset
{
    REGISTERED(Scene)

public:
    std::string path; ///< path it was loaded from; empty for one made by code

    bool isLoaded() const { return m_loaded; }
    std::vector<Ref<SceneObject>> rootObjects() const;

    /// Data of other layers for the scene, such as its fog. Created at its first use, and read from content
    /// under the name that `Scenes::RegisterData` gave it.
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

/// Loading or unloading of a scene. Never completes inside the call that started it.
class SceneOperation : public Waitable
{
    REGISTERED(SceneOperation)

public:
    bool done() const { return m_done; }
    float progress() const { return m_progress; }
    /// Null until it is done, and after an error.
    Scene* scene() const { return m_scene; }
    /// Reason for a failure.
    const std::string& error() const { return m_error; }
    Action<SceneOperation*> onDone;

    bool Advance() override { return !m_done; }

private:
    friend class Scenes;

    std::function<bool(SceneOperation&)> m_step; ///< false when it is done
    Ref<Scene> m_scene;
    std::string m_error;
    float m_progress = 0;
    bool m_done = false;
};

/// Source of a scene's objects, implemented by the layer that reads content.
class SceneContent : public Counted
{
public:
    /// False while it is still loading.
    virtual bool Ready(float& progress) = 0;
    virtual std::string error() const = 0;
    /// Reads the scene's data and creates its root objects, outside all scenes; the caller moves them in.
    virtual std::vector<Ref<SceneObject>> Make(Scene& scene) = 0;
};

/// All open scenes, in load order, and the scene of the persistent objects, which never closes.
class Scenes
{
public:
    REGISTERED_VALUE(Scenes)

    /// Finds the content of a scene by name or path; null when this source does not have it.
    using Source = std::function<Ref<SceneContent>(const std::string& name)>;
    static void AddSource(Source source);
    static void RegisterData(std::string key, const Class& kind);
    static const std::map<std::string, const Class*>& dataKinds();

    /// Creates an empty scene. It becomes the active one only when it is the first.
    static Scene* Create(std::string name);
    /// Without `additive` all other scenes are closed.
    static Ref<SceneOperation> Load(std::string name, bool additive = false);
    static Ref<SceneOperation> Load(Ref<SceneContent> content, std::string name, bool additive = false);
    /// Null for the last scene, which cannot be unloaded.
    static Ref<SceneOperation> Unload(Scene* scene);

    static int count();
    static Scene* At(int index);
    static Scene* Find(std::string_view name);
    static Scene* active();
    static bool SetActive(Scene* scene);

    /// Keeps the object's root, with everything below it, when its scene closes.
    static void Persist(SceneObject* object);
    static Scene* persistent();

    static Action<Scene* /*scene*/, bool /*isAdditive*/> onLoaded;
    static Action<Scene*> onUnloaded;
    static Action<Scene* /*before*/, Scene* /*now*/> onActiveChanged;

    /// Look-ups in all scenes skip inactive objects. The active scene comes first, then the others in
    /// load order, then the persistent objects.
    static SceneObject* FindObject(std::string_view nameOrPath);
    static SceneObject* FindWithTag(std::string_view tag);
    static Component* FindComponent(const Class& kind);
    static std::vector<Ref<Component>> FindComponents(const Class& kind);
    template <class T>
    static T* FindComponent()
    {
        return detail::Target<T>(detail::HandleOf(FindComponent(ClassOf<T>())));
    }

    /// Visits every object of every scene, inactive ones too. The visitor must not move objects.
    static void ForEachObject(const std::function<void(SceneObject&)>& visit);

    static void AdvanceOperations();
    /// Closes all scenes, the persistent objects last.
    static void CloseAll();

private:
    static void Empty(Scene& scene);
    static void Close(Scene& scene);
    static void Place(const std::vector<Ref<SceneObject>>& roots, Scene& scene);
};

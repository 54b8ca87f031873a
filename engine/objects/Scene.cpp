#include "engine/objects/Scene.h"

#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(Scene, Asset)
{
    c.Field<&Scene::path>("path", Marks::Read);
    c.Property<&Scene::isLoaded>("isLoaded");
    c.Property<&Scene::rootObjects>("rootObjects");
    c.Operation<&Scene::rootObjects>("GetRootObjects");
}

REGISTER(SceneOperation, Waitable)
{
    c.Property<&SceneOperation::done>("done");
    c.Property<&SceneOperation::progress>("progress");
    c.Property<&SceneOperation::scene>("scene");
    c.Property<&SceneOperation::error>("error");
    c.Callback<&SceneOperation::onDone>("onDone");
}

REGISTER(Scenes)
{
    c.Operation<&Scenes::Create>("Create");
    c.Operation<Overload<std::string, bool>(&Scenes::Load)>("Load", {false});
    c.Operation<&Scenes::Unload>("Unload");
    c.Operation<&Scenes::count>("Count");
    c.Operation<&Scenes::At>("At");
    c.Operation<&Scenes::Find>("Find");
    c.Property<&Scenes::active>("active");
    c.Operation<&Scenes::SetActive>("SetActive");
    c.Operation<&Scenes::Persist>("Persist");
    c.Static<&Scenes::onLoaded>("onLoaded");
    c.Static<&Scenes::onUnloaded>("onUnloaded");
    c.Static<&Scenes::onActiveChanged>("onActiveChanged");
}

Action<Scene*, bool> Scenes::onLoaded;
Action<Scene*> Scenes::onUnloaded;
Action<Scene*, Scene*> Scenes::onActiveChanged;

namespace
{
std::vector<Ref<Scene>> s_scenes;
Ref<Scene> s_active, s_persistent;
std::vector<Scenes::Source> s_sources;
/// Folders register theirs before main runs, so the map must exist at first use.
std::map<std::string, const Class*>& DataKinds()
{
    static std::map<std::string, const Class*> s_dataKinds;
    return s_dataKinds;
}
std::vector<Ref<SceneOperation>> s_operations;
Scene* s_last = nullptr; ///< while all others close for good: nothing begins in it any more

std::vector<Scene*> InSearchOrder()
{
    std::vector<Scene*> scenes;
    if (s_active)
        scenes.push_back(s_active);
    for (const Ref<Scene>& scene : s_scenes)
        if (scene != s_active)
            scenes.push_back(scene);
    if (s_persistent)
        scenes.push_back(s_persistent);
    return scenes;
}

/// Depth first, until the visit answers false. It must leave the tree as it is.
bool Walk(SceneObject& object, const std::function<bool(SceneObject&)>& visit)
{
    if (!object.activeInHierarchy() || object.isDestroyPending())
        return true;
    if (!visit(object))
        return false;
    for (Transform* child : object.transform()->children())
        if (!Walk(*child->sceneObject(), visit))
            return false;
    return true;
}

/// All active objects.
void WalkAll(const std::function<bool(SceneObject&)>& visit)
{
    for (Scene* scene : InSearchOrder())
        for (const Ref<SceneObject>& root : scene->rootObjects())
            if (!Walk(*root, visit))
                return;
}
} // namespace

std::vector<Ref<SceneObject>> Scene::rootObjects() const
{
    std::vector<Ref<SceneObject>> roots;
    for (const Transform* root : m_roots)
        roots.emplace_back(root->sceneObject());
    return roots;
}

Counted& Scene::Data(const Class& kind)
{
    Ref<Counted>& data = m_data[&kind];
    if (!data)
        data = Ref<Counted>::Adopt(kind.Create()->handle());
    return *data;
}

void Scenes::AddSource(Source source)
{
    s_sources.push_back(std::move(source));
}
void Scenes::RegisterData(std::string key, const Class& kind)
{
    DataKinds()[std::move(key)] = &kind;
}
const std::map<std::string, const Class*>& Scenes::dataKinds()
{
    return DataKinds();
}

Scene* Scenes::Create(std::string name)
{
    if (s_last)
        return s_last;
    Ref<Scene> scene = New<Scene>();
    scene->setName(std::move(name));
    s_scenes.push_back(scene);
    if (!s_active)
        s_active = scene;
    return scene;
}

Ref<SceneOperation> Scenes::Load(std::string name, bool additive)
{
    for (const Source& source : s_sources)
        if (Ref<SceneContent> content = source(name))
            return Load(std::move(content), std::move(name), additive);
    Ref<SceneOperation> operation = New<SceneOperation>();
    operation->m_step = [name = std::move(name)](SceneOperation& self)
    {
        self.m_error = "There is no scene \"" + name + "\"";
        return false;
    };
    s_operations.push_back(operation);
    return operation;
}

Ref<SceneOperation> Scenes::Load(Ref<SceneContent> content, std::string name, bool additive)
{
    Ref<SceneOperation> operation = New<SceneOperation>();
    operation->m_step = [content, name = std::move(name), additive](SceneOperation& self)
    {
        float progress = self.m_progress;
        if (!content->Ready(progress))
        {
            self.m_progress = std::max(self.m_progress, std::min(progress, 0.9f));
            return true;
        }
        self.m_error = content->error();
        if (!self.m_error.empty())
            return false;

        Ref<Scene> scene = New<Scene>();
        scene->path = name;
        std::size_t start = name.find_last_of('/') + 1;
        scene->setName(name.substr(start, name.find_last_of('.') - start));
        std::vector<Ref<SceneObject>> roots = content->Make(*scene);
        std::vector<Ref<Scene>> others;
        if (!additive)
            others = s_scenes;
        s_scenes.push_back(scene);
        if (!additive || !s_active)
            SetActive(scene);
        for (const Ref<Scene>& other : others)
            Close(*other);
        Place(roots, *scene);
        self.m_scene = scene;
        onLoaded.Raise(scene, additive);
        return false;
    };
    s_operations.push_back(operation);
    return operation;
}

void Scenes::Place(const std::vector<Ref<SceneObject>>& roots, Scene& scene)
{
    std::vector<SceneObject*> placed;
    for (const Ref<SceneObject>& root : roots)
    {
        root->Move(nullptr, &scene);
        placed.push_back(root);
    }
    Lifetime::Update(placed);
}

Ref<SceneOperation> Scenes::Unload(Scene* scene)
{
    if (!scene || s_scenes.size() < 2 || scene == s_persistent)
        return nullptr;
    Ref<SceneOperation> operation = New<SceneOperation>();
    operation->m_step = [target = Ref<Scene>(scene)](SceneOperation& self)
    {
        if (target && s_scenes.size() < 2) // others may have gone meanwhile
            self.m_error = "The last scene cannot be unloaded";
        else if (target)
            Close(*target);
        return false;
    };
    s_operations.push_back(operation);
    return operation;
}

void Scenes::AdvanceOperations()
{
    for (const Ref<SceneOperation>& operation : std::exchange(s_operations, {}))
    {
        bool more = false;
        try
        {
            more = operation->m_step(*operation);
        }
        catch (const std::exception& error)
        {
            Log::Exception(error);
            operation->m_error = error.what();
        }
        if (more)
        {
            s_operations.push_back(operation);
            continue;
        }
        operation->m_step = nullptr;
        operation->m_progress = 1;
        operation->m_done = true;
        operation->onDone.Raise(operation);
    }
}

void Scenes::Empty(Scene& scene)
{
    scene.m_loaded = false;
    while (!scene.m_roots.empty())
        Lifetime::End(*scene.m_roots.front()->sceneObject());
}

void Scenes::Close(Scene& scene)
{
    Ref<Scene> guard(&scene);
    Empty(scene);
    std::erase(s_scenes, guard);
    if (s_active == guard)
        SetActive(s_scenes.empty() ? nullptr : s_scenes.front().get());
    onUnloaded.Raise(guard);
    scene.m_data.clear(); // now, not with the scene's memory: the next scene is at work already
    Lifetime::End(scene);
}

int Scenes::count()
{
    return static_cast<int>(s_scenes.size());
}

Scene* Scenes::At(int index)
{
    return index >= 0 && index < count() ? s_scenes[index].get() : nullptr;
}

Scene* Scenes::Find(std::string_view name)
{
    for (const Ref<Scene>& scene : s_scenes)
        if (scene->name() == name || (!scene->path.empty() && scene->path == name))
            return scene;
    return nullptr;
}

Scene* Scenes::active()
{
    return s_active ? s_active.get() : Create("Main");
}

bool Scenes::SetActive(Scene* scene)
{
    if (scene && std::find(s_scenes.begin(), s_scenes.end(), scene) == s_scenes.end())
        return false;
    Ref<Scene> old = std::exchange(s_active, scene);
    if (old != s_active)
        onActiveChanged.Raise(old, scene);
    return true;
}

Scene* Scenes::persistent()
{
    if (s_last)
        return s_last;
    if (!s_persistent)
    {
        s_persistent = New<Scene>();
        s_persistent->setName("Persistent");
    }
    return s_persistent;
}

void Scenes::Persist(SceneObject* object)
{
    if (object && object->scene())
        object->transform()->root()->sceneObject()->Move(nullptr, persistent());
}

SceneObject* Scenes::FindObject(std::string_view nameOrPath)
{
    SceneObject* found = nullptr;
    WalkAll(
        [&](SceneObject& object)
        {
            if (nameOrPath == object.name())
                found = &object;
            else if (nameOrPath.size() > object.name().size() && nameOrPath[object.name().size()] == '/' &&
                     nameOrPath.starts_with(object.name()))
            {
                Transform* below = object.transform()->Find(nameOrPath.substr(object.name().size() + 1));
                if (below && below->sceneObject()->activeInHierarchy())
                    found = below->sceneObject();
            }
            return !found;
        });
    return found;
}

SceneObject* Scenes::FindWithTag(std::string_view tag)
{
    SceneObject* found = nullptr;
    WalkAll(
        [&](SceneObject& object)
        {
            if (object.tag == tag)
                found = &object;
            return !found;
        });
    return found;
}

std::vector<Ref<Component>> Scenes::FindComponents(const Class& kind)
{
    std::vector<Ref<Component>> found;
    WalkAll(
        [&](SceneObject& object)
        {
            for (Ref<Component>& component : object.GetComponents(kind))
                found.push_back(std::move(component));
            return true;
        });
    return found;
}

Component* Scenes::FindComponent(const Class& kind)
{
    Component* found = nullptr;
    WalkAll(
        [&](SceneObject& object)
        {
            found = object.GetComponent(kind);
            return !found;
        });
    return found;
}

void Scenes::ForEachObject(const std::function<void(SceneObject&)>& visit)
{
    std::function<void(SceneObject&)> below = [&](SceneObject& object)
    {
        visit(object);
        for (Transform* child : object.transform()->children())
            below(*child->sceneObject());
    };
    for (Scene* scene : InSearchOrder())
        for (const Ref<SceneObject>& root : scene->rootObjects())
            below(*root);
}

void Scenes::CloseAll()
{
    // What ends may ask for a scene and make things anew. It all goes to this one.
    Ref<Scene> last = Create({});
    last->m_loaded = false;
    SetActive(last);
    s_last = last;
    for (const Ref<Scene>& scene : std::vector(s_scenes))
        if (scene != last)
            Close(*scene);
    if (s_persistent)
        Empty(*s_persistent);
    Empty(*last);

    s_scenes.clear();
    s_operations.clear();
    s_active = s_persistent = nullptr;
    s_last = nullptr;
}

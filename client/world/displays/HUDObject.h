#pragma once

#include "client/assets/ObjectLoad.h"
#include "client/core/DictionaryExt.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/CanvasGroup.h"

namespace RirUdero
{

/// Part of the interface that follows a target in the world, and shows a copy of its template once that is loaded.
class HUDObject : public Counted
{
    REGISTERED(HUDObject)

public:
    HUDObject(std::string name, std::string templateAsset, std::int32_t type, std::int32_t cameraIdx,
              std::int32_t guid);

    Ref<Transform> container; ///< parent of the display
    Ref<Transform> target;    ///< transform that the display follows
    std::string assetName;    ///< name of the template
    bool isNeedLoad = true;
    std::int32_t type;
    std::int32_t guid; ///< identifies a cached display
    std::int32_t cameraIdx;
    float delayShowTime = 0; ///< real time until which the display is transparent
    float fadeSpeed = 0;     ///< 0 and less for no fading
    float alpha = 1;         ///< used by the scripts
    bool enabledNullOffset = false;

    SceneObject* gameObject() const { return m_gameObject; }
    Transform* transform() const { return m_gameObject ? m_gameObject->transform() : nullptr; }
    SceneObject* viewGameObject() const { return m_view; }
    Transform* viewTransform() const { return m_view ? m_view->transform() : nullptr; }
    CanvasGroup* canvasGroup() const { return m_canvasGroup; }

    /// Offset from the target: in screen units for a display on the screen, otherwise in the target's units.
    void SetOffset(float x, float y, float z) { m_Offset = {x, y, z}; }
    /// Offset for targets without a bone.
    void SetTargetNullOffset(float x, float y, float z) { m_TargetNullOffeset = {x, y, z}; }
    void SetDelayShowTime(float value);

    /// Returns whether the display has something to load.
    virtual bool IsLoadDue() const { return isNeedLoad; }
    void LoadAsset();
    /// Loads the template, when it is the display's turn.
    virtual void Load() { LoadAsset(); }
    virtual void Update() = 0;
    virtual void Dispose();

    /// Returns the camera of the display's slot, or else the main camera.
    Camera* camera() const;
    /// Returns null for an empty or invalid slot.
    static Camera* CameraOf(std::int32_t slot);

protected:
    virtual void OnLoadComplete() = 0;
    /// Cancels a running load, so that it can start again later.
    void DropLoad();
    void Fade();
    /// Puts the display where `at` appears to the camera, and turns it to the camera.
    void Place(const Transform& at, Vector3 offset, const Camera& camera);
    Vector3 Offset() const { return enabledNullOffset ? m_TargetNullOffeset : m_Offset; }

    Vector3 m_Offset{0};
    Vector3 m_TargetNullOffeset{0, 2, 0};
    Ref<CanvasGroup> m_canvasGroup;

private:
    Ref<SceneObject> m_gameObject;
    Ref<SceneObject> m_view;
    AssetManagement::ObjectLoad m_load{this};
};

/// Displays of one kind: those in use by type and id, the cached ones, and those in use in drawing order.
template <class T>
struct HUDRegistry
{
    using ById = DictionaryExt<std::int32_t, Ref<T>>;

    DictionaryExt<std::int32_t, ById> live;
    ById cache;
    std::vector<Ref<T>> all;
    bool isSortDue = false;
    double sorted = 0; ///< game time of the last sorting

    /// Returns null for a display that was destroyed with the interface around it.
    T* Find(std::int32_t type, std::int32_t id) const
    {
        const ById* ofType = live.TryGet(type);
        const Ref<T>* found = ofType ? ofType->TryGet(id) : nullptr;
        return found && (*found)->gameObject() ? found->get() : nullptr;
    }
    void Add(T* display, std::int32_t type, std::int32_t id)
    {
        DropEnded();
        if (!live.ContainsKey(type))
            live.Add(type, {});
        live[type].Set(id, display);
        all.push_back(display);
    }
    Ref<T> Remove(std::int32_t type, std::int32_t id)
    {
        const Ref<T> removed = Find(type, id);
        if (removed)
        {
            live[type].Remove(id);
            std::erase(all, removed);
        }
        return removed;
    }
    Ref<T> TakeCached(std::int32_t guid)
    {
        const Ref<T>* found = cache.TryGet(guid);
        const Ref<T> taken = found && (*found)->gameObject() ? *found : nullptr;
        cache.Remove(guid);
        return taken;
    }
    /// Starts one load, and updates all displays. Listeners may add and remove displays meanwhile.
    void Update(bool isLoadPaused)
    {
        const std::size_t count = all.size();
        bool isLoadTaken = isLoadPaused;
        for (std::size_t i = 0; i < count && i < all.size(); ++i)
        {
            const Ref<T> display = all[i];
            if (!isLoadTaken && display->IsLoadDue())
            {
                isLoadTaken = true;
                display->Load();
            }
            display->Update();
        }
    }
    /// Sorts the farthest first, since later displays cover earlier ones.
    template <class F>
    void Sort(F&& distance)
    {
        DropEnded();
        for (std::size_t i = 0; i < all.size(); ++i)
        {
            const float far = distance(*all[i]);
            m_ranked.push_back({std::isfinite(far) ? -far : 0, i, all[i]});
        }
        std::ranges::sort(m_ranked, {},
                          [](const Ranked& rank) { return std::pair(rank.nearness, rank.place); });
        for (std::size_t i = 0; i < all.size(); ++i)
            all[i] = std::move(m_ranked[i].display);
        m_ranked.clear();
    }
    /// Returns true at most twice a second, and only after a request.
    bool TakeSortTurn(double now)
    {
        constexpr double c_pause = 0.5;
        if (!isSortDue || now - sorted <= c_pause)
            return false;
        isSortDue = false;
        sorted = now;
        return true;
    }

private:
    struct Ranked
    {
        float nearness;
        std::size_t place; ///< keeps the order of displays at the same distance
        Ref<T> display;
    };

    void DropEnded()
    {
        std::erase_if(all, [](const Ref<T>& display) { return !display->gameObject(); });
    }

    std::vector<Ranked> m_ranked; ///< a member, so that sorting allocates nothing
};

} // namespace RirUdero

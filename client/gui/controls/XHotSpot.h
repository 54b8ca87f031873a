#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

namespace XGUI
{
class XImage;
class XTextMesh;

/// Notification dot. Dots form a tree by their paths: scripts set the leaves, and "a/b" is shown while "a/b/c" or
/// "a/b/d" is active.
class XHotSpot : public Component
{
    REGISTERED(XHotSpot)

public:
    class HotSpotNode;
    using Nodes = std::map<std::string, Ref<HotSpotNode>>;

    static inline State<Action<>> s_OnChange; ///< raised when a path is used for the first time
    static inline State<Nodes> s_RootNodes;

    // Sets a leaf; unknown paths are added. Has no effect on paths with children.
    static void SetHotSpotActive(const std::string& hotName, bool v);
    /// Clears a path and the leaves directly below it.
    static void ClearHotSpotActive(const std::string& hotName);
    /// Whether the dot of a path is shown.
    static bool IsShowing(const std::string& hotName);
    /// Whether an active leaf below contains the text in its path. `isHasOtherShow` returns whether one without it is
    /// active.
    static bool IsShowingChildNode(const std::string& hotName, const std::string& childName,
                                   bool& isHasOtherShow);
    /// Clears all dots.
    static void DefaultHotSpotMap();
    /// Finds nodes of the first level only.
    static HotSpotNode* GetNodeByHotName(const std::string& hotName);
    /// Describes the tree, for developers.
    static std::string ToStringInfo();

    Action<bool /*isActive*/> OnStateChange;

    const std::string& hotName() const { return m_HotName; }
    /// Path in the tree. An empty one hides the dot.
    void setHotName(const std::string& name);
    void SetHotActive(bool v) { SetHotSpotActive(m_HotName, v); }
    bool hotActive() const { return m_HotActive; }
    XImage* targetImage() const;
    XTextMesh* targetText() const;

    virtual void OnHotChange(HotSpotNode& node);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    static const std::vector<std::string_view>& GetNodePaths(std::string_view hotName);
    static HotSpotNode& BuildNode(std::string_view path);
    static HotSpotNode* FindNode(const std::string& hotName);
    /// Finds or creates the node, and notifies scripts of new ones.
    static HotSpotNode& ObtainNode(const std::string& hotName);

    void Bind(const std::string& name);
    void TellState();
    void AddHotSpot();
    void RemoveHotSpot();
    void Show(HotSpotNode& node);
    void Hide();
    void ShowCount(const HotSpotNode& node);

    std::string m_HotName;
    Weak<HotSpotNode> m_Node; ///< node that it shows
    Ref<XImage> m_TargetImage;
    Ref<XTextMesh> m_TargetText; ///< shows the number of active nodes directly below
    Ref<SceneObject> m_TargetGameObject;
    bool m_ResetNameWhenDisabled = true; ///< clears the path when the dot is hidden; scripts set it again
    bool m_HotActive = false;
    bool m_told = false; ///< state that `OnStateChange` was called with last

    static inline State<Nodes> m_HotSpotMap; ///< by full path
};

} // namespace XGUI

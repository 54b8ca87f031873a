#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"

namespace XGUI
{
class XImage;
class XTextMesh;

/// A notification dot on a screen. It shows the state of its path in the one tree of all dots, in which scripts
/// set the leaves: a/b shows while a/b/c or a/b/d does.
class XHotSpot : public Component
{
    REGISTERED(XHotSpot)

public:
    class HotSpotNode;
    using Nodes = std::map<std::string, Ref<HotSpotNode>>;

    static inline State<Action<>> s_OnChange; ///< a path was used for the first time
    static inline State<Nodes> s_RootNodes;

    // An unknown path is put into the tree. Nothing happens to a path with others below it.
    static void SetHotSpotActive(const std::string& hotName, bool v);
    /// Also clears the leaves directly below it.
    static void ClearHotSpotActive(const std::string& hotName);
    static bool IsShowing(const std::string& hotName);
    /// Whether an active leaf below has the text in its path, and whether another active one does not.
    static bool IsShowingChildNode(const std::string& hotName, const std::string& childName,
                                   bool& isHasOtherShow);
    /// Clears all.
    static void DefaultHotSpotMap();
    /// Of the first level only.
    static HotSpotNode* GetNodeByHotName(const std::string& hotName);
    /// The tree, for developers.
    static std::string ToStringInfo();

    Action<bool> OnStateChange;

    const std::string& hotName() const { return m_HotName; }
    /// An empty one hides the dot.
    void setHotName(const std::string& name);
    void SetHotActive(bool v) { SetHotSpotActive(m_HotName, v); }
    bool hotActive() const { return m_HotActive; }
    XImage* targetImage() const;
    XTextMesh* targetText() const;

    virtual void OnHotChange(HotSpotNode& node);

protected:
    void OnCreate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    static const std::vector<std::string_view>& GetNodePaths(std::string_view hotName);
    static HotSpotNode& BuildNode(std::string_view path);
    static HotSpotNode* FindNode(const std::string& hotName);
    /// Made when it is not there yet; the scripts hear of that.
    static HotSpotNode& ObtainNode(const std::string& hotName);

    void AddHotSpot();
    void RemoveHotSpot();
    void Show(HotSpotNode& node);
    void Hide();

    std::string m_HotName;
    Weak<HotSpotNode> m_Node; ///< that it is bound to
    Ref<XImage> m_TargetImage;
    Ref<XTextMesh> m_TargetText; ///< shows how many dots are active directly below
    Ref<SceneObject> m_TargetGameObject;
    bool m_ResetNameWhenDisabled = true;
    bool m_HotActive = false;

    static inline State<Nodes> m_HotSpotMap; ///< by the whole path
};

} // namespace XGUI

/*
 * Keeps one shared tree of notification nodes, looked up by full path, and lets each badge
 * component show one node of it. Setting a path creates the nodes it lacks, level by level, and
 * changes the state of the last one. A badge binds to a node by its path, takes over its state and
 * count, and unbinds before it moves to another path or is destroyed. Listeners run in the middle
 * of these steps and may add paths or rename the badge, so the order of calls matters.
 */
#include "client/gui/controls/XHotSpot.h"

#include "client/gui/controls/HotSpotNode.h"
#include "client/gui/images/XImage.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/assets/AssetNames.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XHotSpot, Component)
{
    c.Field<&XHotSpot::m_HotName>("m_HotName", Marks::Content);
    c.Field<&XHotSpot::m_TargetImage>("m_TargetImage", Marks::Content);
    c.Field<&XHotSpot::m_TargetText>("m_TargetText", Marks::Content);
    c.Field<&XHotSpot::m_TargetGameObject>("m_TargetGameObject", Marks::Content);
    c.Field<&XHotSpot::m_ResetNameWhenDisabled>("m_ResetNameWhenDisabled", Marks::Content);
    c.Static<&XHotSpot::s_OnChange>("s_OnChange");
    c.Static<&XHotSpot::s_RootNodes>("s_RootNodes");
    c.Operation<&XHotSpot::ToStringInfo>("ToStringInfo");
    c.Operation<&XHotSpot::SetHotSpotActive>("SetHotSpotActive");
    c.Operation<&XHotSpot::ClearHotSpotActive>("ClearHotSpotActive");
    c.Operation<&XHotSpot::GetNodeByHotName>("GetNodeByHotName");
    c.Operation<&XHotSpot::IsShowing>("IsShowing");
    c.Operation<&XHotSpot::IsShowingChildNode>("IsShowingChildNode");
    c.Operation<&XHotSpot::DefaultHotSpotMap>("DefaultHotSpotMap");
    c.Operation<&XHotSpot::SetHotActive>("SetHotActive");
    c.Operation<&XHotSpot::OnHotChange>("OnHotChange");
    c.Property<&XHotSpot::hotActive>("hotActive");
    c.Property<&XHotSpot::targetImage>("targetImage");
    c.Property<&XHotSpot::targetText>("targetText");
    c.Field<&XHotSpot::m_ResetNameWhenDisabled>("resetNameWhenDisabled", Marks::ReadWrite);
    c.Property<&XHotSpot::hotName, &XHotSpot::setHotName>("hotName");
    c.Callback<&XHotSpot::OnStateChange>("OnStateChange");
}

/// Splits "a/b/c" into "a", "a/b" and "a/b/c". The result is valid until the next call.
const std::vector<std::string_view>& XHotSpot::GetNodePaths(std::string_view hotName)
{
    // The views point into the caller's string, which must outlive their use, and the shared
    // buffer is cleared by the next call.
    static std::vector<std::string_view> s_temp;
    s_temp.clear();
    for (std::size_t at = 0; at < hotName.size();)
    {
        // Without a further slash find returns npos, which min turns into the length. For "a/b"
        // the ends are 1 and 3, giving "a" and "a/b".
        std::size_t end = std::min(hotName.find('/', at), hotName.size());
        s_temp.push_back(hotName.substr(0, end));
        at = end + 1;
    }
    return s_temp;
}

// Walks the prefixes from the root down, so that a parent exists before its child is created with
// a pointer to it. The path must not be empty, or there would be no node to return; the callers of
// ObtainNode check this.
XHotSpot::HotSpotNode& XHotSpot::BuildNode(std::string_view path)
{
    HotSpotNode* above = nullptr;
    for (std::string_view prefix : GetNodePaths(path))
    {
        std::string name(prefix);
        Ref<HotSpotNode>& node = m_HotSpotMap[name];
        if (!node)
        {
            node = New<HotSpotNode>(prefix, above);
            if (above)
                above->childs.push_back(node);
        }
        if (!above)
            s_RootNodes.try_emplace(name, node);
        above = node;
    }
    return *above;
}

XHotSpot::HotSpotNode* XHotSpot::FindNode(const std::string& hotName)
{
    auto at = m_HotSpotMap.find(hotName);
    return at == m_HotSpotMap.end() ? nullptr : at->second.get();
}

XHotSpot::HotSpotNode& XHotSpot::ObtainNode(const std::string& hotName)
{
    if (HotSpotNode* node = FindNode(hotName))
        return *node;
    HotSpotNode& node = BuildNode(hotName);
    // Raised once per call, after the whole branch exists: adding "a/b/c" to an empty tree creates
    // three nodes but notifies once.
    s_OnChange();
    return node;
}

void XHotSpot::SetHotSpotActive(const std::string& hotName, bool v)
{
    if (!hotName.empty())
        ObtainNode(hotName).SetActive(v);
}

void XHotSpot::ClearHotSpotActive(const std::string& hotName)
{
    // Looks the path up without creating it, so clearing an unknown path adds nothing to the tree.
    HotSpotNode* node = hotName.empty() ? nullptr : FindNode(hotName);
    if (!node)
        return;
    // Listeners may add nodes meanwhile.
    for (const Ref<HotSpotNode>& child : std::vector(node->childs))
        child->SetActive(false);
    node->SetActive(false);
}

bool XHotSpot::IsShowing(const std::string& hotName)
{
    const HotSpotNode* node = FindNode(hotName);
    return node && node->active;
}

bool XHotSpot::IsShowingChildNode(const std::string& hotName, const std::string& childName,
                                  bool& isHasOtherShow)
{
    isHasOtherShow = false;
    const HotSpotNode* node = FindNode(hotName);
    if (!node || !node->active)
        return false;

    // Both sides are lowered, so case does not matter. An empty text is found in any leaf.
    const std::string wanted = LowerCase(childName);
    auto isWanted = [&](const HotSpotNode& leaf)
    { return LowerCase(leaf.nodeName).find(wanted) != std::string::npos; };
    if (node->IsLeafNode())
    {
        isHasOtherShow = true;
        return isWanted(*node);
    }

    bool isShowing = false;
    // Depth-first search with its own stack. Inactive branches are skipped, and it stops as soon
    // as both answers are known.
    std::vector<const HotSpotNode*> open{node};
    while (!open.empty() && !(isShowing && isHasOtherShow))
    {
        const HotSpotNode& next = *open.back();
        open.pop_back();
        for (const Ref<HotSpotNode>& child : next.childs)
        {
            if (!child->active)
                continue;
            if (!child->IsLeafNode())
                open.push_back(child);
            else
                (isWanted(*child) ? isShowing : isHasOtherShow) = true;
        }
    }
    return isShowing;
}

void XHotSpot::DefaultHotSpotMap()
{
    for (auto& [path, node] : m_HotSpotMap)
        node->SetActive(false);
}

XHotSpot::HotSpotNode* XHotSpot::GetNodeByHotName(const std::string& hotName)
{
    auto at = s_RootNodes.find(hotName);
    return at == s_RootNodes.end() ? nullptr : at->second.get();
}

std::string XHotSpot::ToStringInfo()
{
    std::string text;
    for (const auto& [path, node] : s_RootNodes)
        text += node->ToString();
    return text;
}

void XHotSpot::setHotName(const std::string& name)
{
    Bind(name);
    TellState();
}

void XHotSpot::Bind(const std::string& name)
{
    if (name == m_HotName)
        return;
    // The old node has to let go before the new one is bound, and m_HotName must be set before
    // AddHotSpot reads it.
    RemoveHotSpot();
    m_HotName = name;
    if (name.empty())
        Hide();
    else
        AddHotSpot();
}

XImage* XHotSpot::targetImage() const
{
    return m_TargetImage;
}

XTextMesh* XHotSpot::targetText() const
{
    return m_TargetText;
}

void XHotSpot::AddHotSpot()
{
    // A copy, because listeners called in ObtainNode may change m_HotName; a reference would
    // change along with it and the comparison below would not notice.
    const std::string path = m_HotName;
    if (path.empty())
        return;
    HotSpotNode& node = ObtainNode(path);
    if (m_HotName != path) // a listener has bound the badge to another path
        return;
    m_Node = &node;
    node.Bind(*this);
    ShowCount(node); // of another path until now
    if (m_HotActive != node.active)
        Show(node);
}

void XHotSpot::RemoveHotSpot()
{
    if (m_Node)
        m_Node->Unbind(*this);
    m_Node = nullptr;
}

// Sets the flag first, so that listeners called by OnHotChange already read the new state from
// hotActive.
void XHotSpot::Show(HotSpotNode& node)
{
    m_HotActive = node.active;
    OnHotChange(node);
}

// Does not call OnStateChange; TellState makes up for it later.
void XHotSpot::Hide()
{
    if (m_TargetImage)
        m_TargetImage->setVisible(false);
    if (m_TargetGameObject)
        m_TargetGameObject->SetActive(false);
    m_HotActive = false;
}

/// Scripts may draw the dot.
void XHotSpot::TellState()
{
    // The state is recorded before the callback runs, so a nested call does not report it again.
    if (m_told != m_HotActive)
        OnStateChange(m_told = m_HotActive);
}

void XHotSpot::ShowCount(const HotSpotNode& node)
{
    if (!m_TargetText)
        return;
    m_TargetText->setEnabled(node.active);
    m_TargetText->setText(ToText(node.GetActiveChildCount()));
}

void XHotSpot::OnHotChange(HotSpotNode& node)
{
    if (m_TargetImage)
        m_TargetImage->setVisible(node.active);
    ShowCount(node);
    if (m_TargetGameObject)
        m_TargetGameObject->SetActive(node.active);
    OnStateChange(m_told = node.active);
}

void XHotSpot::OnCreate()
{
    // AddHotSpot calls Show only if the node's state differs from m_HotActive, so the targets must
    // first match a flag of false.
    Hide();
    if (m_TargetText)
        m_TargetText->setEnabled(false);
    AddHotSpot();
}

void XHotSpot::OnEnable()
{
    TellState(); // not when it was hidden, since all of the page may have ended
}

void XHotSpot::OnDisable()
{
    if (m_ResetNameWhenDisabled)
        Bind({});
}

void XHotSpot::OnDestroy()
{
    RemoveHotSpot();
    OnStateChange.Clear();
}

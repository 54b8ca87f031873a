#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/LinearLayoutGroup.h"

namespace XGUI
{

/// Row that shows a number of copies of its template, created when needed.
class XListHorizontalLayoutGroup : public HorizontalLayoutGroup
{
    REGISTERED(XListHorizontalLayoutGroup)

public:
    class LHItemData : public Counted
    {
        REGISTERED(LHItemData)

    public:
        Ref<SceneObject> gameObject;
        int index = 0; ///< position in the row
    };

    Action<int /*index*/> onLuaEnableItem;
    Action<int /*index*/> onLuaDisableItem;

    /// Sets the number of copies to show.
    void Count(int num);
    /// Number of copies shown.
    int GetCount() const { return m_count; }
    /// Null for a copy that is not shown.
    LHItemData* GetObjByIndx(int index) const;

    Ref<LHItemData> GetItem(int index);
    void PushItem(Ref<LHItemData> item);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Ref<SceneObject> m_Template;
    std::vector<Ref<LHItemData>> loops;  ///< unused, oldest first
    std::vector<Ref<LHItemData>> totals; ///< in use
    int m_count = 0;
    int instanceNum = 0; ///< number of copies created
};

} // namespace XGUI

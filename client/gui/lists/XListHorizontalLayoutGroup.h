#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/LinearLayoutGroup.h"

namespace XGUI
{

/// A row that makes as many copies of its template as it is told to show, and switches off those that are too many.
class XListHorizontalLayoutGroup : public HorizontalLayoutGroup
{
    REGISTERED(XListHorizontalLayoutGroup)

public:
    class LHItemData : public Counted
    {
        REGISTERED(LHItemData)

    public:
        Ref<SceneObject> gameObject;
        int index = 0; ///< its place in the row
    };

    Action<int> onLuaEnableItem;
    Action<int> onLuaDisableItem;

    /// Shows so many.
    void Count(int num);
    int GetCount() const { return m_count; }
    /// None when it is not shown.
    LHItemData* GetObjByIndx(int index) const;

    Ref<LHItemData> GetItem(int index);
    void PushItem(Ref<LHItemData> item);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Ref<SceneObject> m_Template;
    std::vector<Ref<LHItemData>> loops;  ///< free ones, in the order they became so
    std::vector<Ref<LHItemData>> totals; ///< shown ones
    int m_count = 0;
    int instanceNum = 0; ///< made so far
};

} // namespace XGUI

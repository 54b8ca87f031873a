/*
 * Keeps a row of template copies at the requested number. Surplus copies are deactivated and kept
 * in a list of unused ones, which is searched before a new copy is made. Scripts are told about a
 * copy only after the lists have been changed, so a callback may set another number, and the
 * running loops then follow that one.
 */
#include "client/gui/lists/XListHorizontalLayoutGroup.h"

#include "client/core/EngineExtension.h"
#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/LimitItems.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/base/TakeLiving.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XListHorizontalLayoutGroup::LHItemData, Counted)
{
    c.Field<&XListHorizontalLayoutGroup::LHItemData::gameObject>("gameObject", Marks::ReadWrite);
    c.Field<&XListHorizontalLayoutGroup::LHItemData::index>("index", Marks::ReadWrite);
}

REGISTER(XListHorizontalLayoutGroup, HorizontalLayoutGroup)
{
    c.Field<&XListHorizontalLayoutGroup::m_Template>("m_Template", Marks::Content);
    c.Callback<&XListHorizontalLayoutGroup::onLuaEnableItem>("onLuaEnableItem");
    c.Callback<&XListHorizontalLayoutGroup::onLuaDisableItem>("onLuaDisableItem");
    c.Operation<&XListHorizontalLayoutGroup::Count>("Count");
    c.Operation<&XListHorizontalLayoutGroup::GetCount>("GetCount");
    c.Operation<&XListHorizontalLayoutGroup::GetObjByIndx>("GetObjByIndx");
    c.Operation<&XListHorizontalLayoutGroup::GetItem>("GetItem");
    c.Operation<&XListHorizontalLayoutGroup::PushItem>("PushItem");
}

void XListHorizontalLayoutGroup::OnCreate()
{
    HideTemplate(m_Template);
}

void XListHorizontalLayoutGroup::Count(int num)
{
    LimitItems(num, *this);
    m_count = num;
    // The callbacks may change the number, so it is read in each iteration.
    while (std::ssize(totals) < m_count && m_Template)
    {
        const int index = static_cast<int>(totals.size());
        totals.push_back(GetItem(index));
        onLuaEnableItem.Raise(index);
    }
    while (std::ssize(totals) > m_count)
    {
        // Takes the first copy beyond the number each time. Going from 5 to 3 removes position 3
        // twice, which reports the indices 3 and 4 in this order and leaves the remaining indices
        // valid.
        Ref<LHItemData> item = totals[m_count];
        totals.erase(totals.begin() + m_count);
        PushItem(item);
    }
}

XListHorizontalLayoutGroup::LHItemData* XListHorizontalLayoutGroup::GetObjByIndx(int index) const
{
    return index >= 0 && index < std::ssize(totals) ? totals[index].get() : nullptr;
}

Ref<XListHorizontalLayoutGroup::LHItemData> XListHorizontalLayoutGroup::GetItem(int index)
{
    Ref<LHItemData> item = TakeLiving(loops, [](const LHItemData& free) { return free.gameObject.get(); });
    if (!item)
    {
        item = New<LHItemData>();
        item->gameObject = MakeItem(m_Template, nullptr);
        // The name counts the copies made and is kept on reuse, so it need not match the index.
        item->gameObject->setName("Item" + std::to_string(++instanceNum));
        EngineExtension::SetParentOEx(*item->gameObject->transform(), transform());
    }
    // Set on each use, as a reused copy still has the index of its last position.
    item->index = index;
    if (item->gameObject)
    {
        item->gameObject->transform()->SetAsLastSibling(); // the row follows the order of its children
        item->gameObject->SetActive(true);
    }
    return item;
}

void XListHorizontalLayoutGroup::PushItem(Ref<LHItemData> item)
{
    // Does not remove the copy from those in use. `Count` does that before the call.
    if (!item)
        return;
    if (item->gameObject)
        item->gameObject->SetActive(false);
    loops.push_back(item);
    // Raised last, with the position that the copy had. By now it is free, so the callback can
    // already cause its reuse.
    onLuaDisableItem.Raise(item->index);
}

void XListHorizontalLayoutGroup::OnDestroy()
{
    HorizontalLayoutGroup::OnDestroy();
    onLuaEnableItem = nullptr;
    onLuaDisableItem = nullptr;
}

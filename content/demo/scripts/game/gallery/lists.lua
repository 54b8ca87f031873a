-- A bag of 10,000 items, a tree of 5,000 rows, tabs, a ring and rewards.
local parts = require("game.gallery.parts")
local Color, Instantiate = native.Color, native.SceneObject.Instantiate

local lists = {}

local function colorOf(index)
    return Color(0.25 + index * 7 % 10 * 0.05, 0.3 + index * 3 % 10 * 0.04, 0.45 + index % 10 * 0.03, 1)
end

--- Lets the list show its numbers, each in a colour of its own.
local function fill(list)
    list.onUpdateRenderer:AddListener(function(item)
        local object = item.gameObject
        object:GetComponentInChildren("XGUI::XTextMesh").text = tostring(item.index + 1)
        local image = object:GetComponent("Image")
        if image then
            image.color = colorOf(item.index)
        end
    end)
end

function lists.bag(area, view)
    local list = Instantiate(view.bag, area):GetComponent("XGUI::XListView")
    fill(list)
    list.dataCount = 10000
    return list.xScrollRect
end

function lists.tree(area)
    local scroll = parts.scroll(area, 560, 620)
    local tree = scroll.sceneObject:AddComponent("XGUI::XListTreeView")
    tree.m_scrollRect, tree.m_content, tree.m_scrollToSelect = scroll, scroll.content, true
    local rows = {}
    for _, width in ipairs({ 560, 500 }) do
        local row = native.XGUI.ListTreeObj()
        row.template = parts.button(area, "row", width, 44).sceneObject
        row.gap = native.Vector2(0, 4)
        rows[#rows + 1] = row
    end
    tree.templates = rows
    local branches = {}
    for i = 1, 250 do
        local leaves = {}
        for j = 1, 19 do
            leaves[j] = ('{"title": "%d.%d"}'):format(i, j)
        end
        branches[i] = ('{"title": "Chapter %d", "list": [%s]}'):format(i, table.concat(leaves, ","))
    end
    tree:SetData('{"multiple": true, "list": [' .. table.concat(branches, ",") .. "]}")
    tree:SetSeleIndex("2_3")
end

function lists.tabs(area, view)
    local tabs = Instantiate(view.tabs, area):GetComponent("XGUI::XTabListView")
    local list = tabs.sceneObject:GetComponentInChildren("XGUI::XListView", true)
    fill(list)
    tabs.onCreateRenderer:AddListener(function(tab)
        local button = tab.gameObject:GetComponent("XGUI::XButton")
        button.label = ("Tab %d"):format(tab.index + 1)
        button.onClick:AddListener(function()
            list.dataCount = 8
            tabs:OpenExpanded(tab.index, 8)
        end)
    end)
    tabs.totalCount = 4
    tabs:ForceRefresh()
    return function()
        tabs:OpenExpanded(1, 8)
        list.dataCount = 8
    end
end

function lists.ring(area)
    local view = parts.rect(area, "Ring", 900, 500)
    parts.image(view, parts.ground)
    local list = view.sceneObject:AddComponent("XGUI::XListView")
    local item = parts.rect(view, "Item", 130, 90)
    parts.image(item, parts.accent)
    parts.text(item, "", 30, 130, 60)
    list.template, list.waitCreateCount, list.layout = item.sceneObject, 10, native.XGUI.XListView.ListLayout.Custom
    item.sceneObject:SetActive(false)
    fill(list)
    list.dataCount = 7
    local ring = view.sceneObject:AddComponent("XGUI::XScrollCircle")
    ring.m_ListView, ring.horizontalAxisLength, ring.verticalAxisLength = list, 700, 300
    list.onDataUpdateComplete:AddListener(function()
        ring:Calculate()
    end)
    return function()
        ring:ScrollTo(2)
    end
end

function lists.gifts(area)
    local scroll = parts.scroll(area, 520, 420)
    local gifts = scroll.sceneObject:AddComponent("XGUI::XGiftView")
    fill(gifts)
    gifts.m_TweenSpeed, gifts.m_StartScale = 0.3, native.Vector3(0.3, 0.3, 1)
    gifts.totalRow, gifts.dataCount = 4, 18
    gifts:PlayGiftAnim()
end

return lists

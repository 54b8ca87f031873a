-- All texts that players see, by their ids.
local texts = {
    [1] = "进入山谷",
    [2] = "正在登录…",
    [3] = "登录失败，请再试一次",
    [4] = "正在连接游戏服务器…",
    [5] = "连接已断开",
    [7] = "拖动以环顾四周",
    [8] = "正在打开山谷…",
    [9] = "公告：湖边的亭子修好了",
}

--- The client's own widgets ask for their texts through this function too.
function get_lan(id)
    return texts[id] or tostring(id)
end

return texts

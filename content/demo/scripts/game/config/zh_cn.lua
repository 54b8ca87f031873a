-- All texts that players see, by their ids.
local texts = {
    [1] = "进入山谷",
    [2] = "正在登录…",
    [3] = "登录失败，请再试一次",
    [4] = "正在连接游戏服务器…",
    [5] = "连接已断开",
    [6] = "连不上游戏服务器，请再试一次",
    [7] = "拖动以环顾四周，滚轮或双指缩放",
    [8] = "正在打开山谷…",
    [9] = "公告：湖边的亭子修好了",
    [10] = "你好，旅人 %s",
    [11] = "游戏服务器的回音：%s",
    [12] = "摇杆或 WASD 行走，拖动以环顾四周",
    [13] = "医者",
    [14] = "湖边的亭子修好了，多谢你送来的木料。",
    [15] = "旅人",
    [16] = "今晚的雾来得真早。",
    [17] = "天黑前回去吧，山里的鹿近来脾气不好。",
    [18] = "铜钱 %d",
}

--- The client's own widgets ask for their texts through this function too.
function get_lan(id)
    return texts[id] or tostring(id)
end

return texts

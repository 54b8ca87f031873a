-- Questions with two answers, in the client's own box, which is there even when no view can be had. Each waits for its
-- turn, since somebody may wait for every answer.
local DefaultAlertGUI = native.DefaultAlertGUI
local Sure, Cancel = DefaultAlertGUI.ButtonOpt.Sure.value, DefaultAlertGUI.ButtonOpt.Cancel.value

local question = {}
local asked = {} -- the first is on the screen

local function show()
    local texts, accept, decline = table.unpack(asked[1], 1, 3)
    local box = DefaultAlertGUI.Open(get_lan(texts[1]), get_lan(texts[2]), get_lan(texts[3]), get_lan(texts[4]),
        Sure | Cancel)
    function box.onClick(button)
        box.onClick = nil -- others use the box too
        table.remove(asked, 1)
        if asked[1] then
            show()
        end
        local act = button == Sure and accept or decline
        if act then
            act()
        end
    end
end

--- `texts` are ids: title, question, and what the two buttons say. One of the functions is called, if it is there.
function question.ask(texts, accept, decline)
    asked[#asked + 1] = { texts, accept, decline }
    if #asked == 1 then
        show()
    end
end

--- Nobody waits for the answers any more.
function question.forget()
    if asked[1] then
        asked = {}
        DefaultAlertGUI.s_DefaultAlertGUI.onClick = nil
        DefaultAlertGUI.Close()
    end
end

return question

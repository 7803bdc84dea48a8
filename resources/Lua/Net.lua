-- Server messages that scripts handle. A message that native code reads never arrives here, but as an event (GameEvent),
-- usually with the record in `msgParameter`. A model binds its handlers in `RegisterNetMsg` (Lua/ModelManager.lua):
--
--     Net:Bind(VRN_NetMsgDef.S_DISCARD_ITEM_RESULT, function(buffer)
--         local answer = MsgData_sDiscardItemResult()
--         answer:unpack(buffer)
--         print(answer.Result == 0 and "The item is gone" or "There is nothing to discard")
--     end)
--
-- Any script can send the request to which this is the answer. This one discards what is in the first slot of the bag:
--
--     local request = MsgData_cDiscardItem()
--     request.Bag, request.Pos = BagType.ITEM_BAG_TYPE_COMMON, 0
--     CoreEntry.netMgr:send(VRN_NetMsgDef.C_DISCARD_ITEM, request)
--
-- Messages that only your own server has need no record. Send {Pack = function(_, buffer) buffer:WriteInt32(7) end} in its
-- place, and read the answer's fields in their order: buffer:ReadInt32().
Net = {handlers = {}}
local binders = {}  -- the script that bound each handler
-- Ids without a handler that are no longer logged. The result of a discard needs none: S_ITEM_DEL removes the item.
local unknown = {[VRN_NetMsgDef.S_DISCARD_ITEM_RESULT] = true}

-- Sets the handler for the id of a message. A script may replace its own handler, but not the one of another script.
function Net:Bind(cmd, handler)
    local script = debug.traceback("", 2):match "\t([^\n:]+):%d+:"
    if binders[cmd] and binders[cmd] ~= script then
        error(("The message %d already has a handler, from %s"):format(cmd, binders[cmd]), 2)
    end
    self.handlers[cmd], binders[cmd] = handler, script
end

function Net:OnRegisterMsgType() end

function Net:OnDispatchMsg(cmd, buffer)
    local handler = self.handlers[cmd]
    if handler then return handler(buffer) end
    if not unknown[cmd] then print(("The server sends message %d, which has no handler"):format(cmd)) end
    unknown[cmd] = true
end

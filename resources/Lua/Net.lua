-- Server messages that scripts handle. `Bind` sets the handler for the id of a message (VRN_NetMsgDef).
Net = {handlers = {}}

function Net:Bind(cmd, handler)
    self.handlers[cmd] = handler
end

function Net:OnRegisterMsgType() end

function Net:OnDispatchMsg(cmd, buffer)
    local handler = self.handlers[cmd]
    if handler then handler(buffer) end
end

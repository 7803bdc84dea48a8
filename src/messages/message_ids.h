#pragma once
#include <cstdint>

// The ids of messages without a record. Other messages have their id in the record: `MsgData_cLogout::kId`.
struct VRN_NetMsgDef {
#define MESSAGE_ID(Name, Value) static constexpr std::int16_t Name = Value;
#include "messages/message_ids.def"
#undef MESSAGE_ID
};

struct VRN_NetMsgLoginDef {
    static constexpr std::uint8_t LoginSystem = 0;

    // Values repeat: messages about accounts and messages about roles are numbered separately, and a request about
    // an account has the same number as its answer.
    enum enLoginSystem {
        cLogin = 1,
        cSelectServer = 2,
        cCreateAccount = 3,
        cCreateActor = 1,
        cDeleteActor = 3,
        cActorList = 5,
        cEnterGame = 7,
        cRandomName = 9,
        sUserLogin = 1,
        sSelectServerAck = 2,
        sCreateActor = 2,
        sCreateAccount = 3,
        sDeleteActor = 4,
        sActorList = 6,
        sEnterGame = 8,
        sRandomName = 10,
    };
    enum logintype { dev = 1, sdk = 4 };
};

#pragma once
#include <stdexcept>

#include "actor/kinds/main_player.h"
#include "core/event_mgr.h"
#include "core/log_mgr.h"
#include "handlers/ask.h"
#include "messages/message_ids.h"

// Helpers that the files of the protocol front share.

// Returns the message as the record that the handler expects. Throws when a script has passed another one.
template <class Record>
const Record& As(const std::shared_ptr<MsgData>& msg) {
    if (const auto* record = dynamic_cast<const Record*>(msg.get())) return *record;
    throw std::invalid_argument("this handler expects another message");
}

// Calls `fn(index, element)` for each element of a record's list, except null ones.
template <class List, class F>
void Each(const List& list, F&& fn) {
    int index = -1;
    for (const auto& element : list)
        if (++index, element) fn(index, *element);
}

template <class Request>
void Send(const Request& request) {  // a request, or only a message id
    CoreEntry::netMgr()->send(request);
}

template <class... Args>
void LogLine(std::string_view format, const Args&... args) {
    if (LogMgr::isDebug()) LogMgr::ConsoleLog(engine::Format(format, args...));
}

// Reports an action of the player to the analytics. The text consists of the label, the role id, the level and the
// pieces.
void ReportPieces(const std::string& event, std::string_view label, std::initializer_list<std::string> pieces);
template <class... Pieces>
void Report(const std::string& event, std::string_view label, const Pieces&... pieces) {
    ReportPieces(event, label, {engine::ToText(pieces)...});
}

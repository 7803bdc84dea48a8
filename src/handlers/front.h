#pragma once
#include "actor/kinds/main_player.h"
#include "core/event_mgr.h"
#include "core/log_mgr.h"
#include "handlers/ask.h"
#include "messages/message_ids.h"

// Helpers that the files of the protocol front share.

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

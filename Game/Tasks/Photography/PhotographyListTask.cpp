/*
 * Runs a list of sights to be photographed and keeps the score of the best photo. Link sorts the
 * member targets into lines, and the rest works on these sights: a line is done once one of its
 * sights has a photo score above 0. WantsPhoto picks one sight for a photo, notes the score and
 * lowers the camera; Update then notices when the lines are done and may complete the task. In the
 * tutorial a lesson decides which line is wanted. Start and ReadState clear the old progress
 * before they mark targets, since the sparkle depends on it.
 */
#include "Game/Tasks/Photography/PhotographyListTask.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/TextRecords.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/PhoneStore.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/World/Nodes/DataTable.h"

// WriteState writes a count for each of the 12 lines, even an empty one, so another number changes
// the layout of the save.
constexpr size_t MostPhotoLines = 12, MostSightsALine = 4;

// ---- Its lines

void CPhotographyListTask::Link() {
    CTaskGroupNode::Link();
    m_axSights.clear();
    const auto* settings = GetSettings();
    if (!settings) return;
    for (size_t i = 0; i < GetMembers().size(); ++i) {
        const auto* target = GetMembers()[i].As<CPhotographyTarget>();
        if (!target) continue;
        // Without groups the line is the member's number, and a member that is no target still
        // uses its number up: if member 1 is something else, the lines are 0, 2 and so on. A
        // negative line becomes a huge size_t here and so fails the test against MostPhotoLines.
        size_t line = settings->m_bGroups ? size_t(target->GetLine()) : i;
        bool hasRoom = std::ranges::count(m_axSights, line, &Sight::m_iLine) < ptrdiff_t(MostSightsALine);
        if (line < MostPhotoLines && hasRoom) {
            m_axSights.push_back({GetMembers()[i], line});
        } else {
            qkPrintf("Photos \"%s\": \"%s\" is left out\n", GetName().c_str(), target->GetName().c_str());
        }
    }
}

bool CPhotographyListTask::IsDone(size_t line) const {
    return std::ranges::any_of(m_axSights,
                               [&](const Sight& sight) { return sight.m_iLine == line && sight.m_fPhoto > 0; });
}

size_t CPhotographyListTask::CountDone(size_t firstLine, size_t lines) const {
    size_t count = 0;
    for (size_t line = firstLine; line < firstLine + lines; ++line) count += IsDone(line);
    return count;
}

bool CPhotographyListTask::IsAllDone() const {
    // all_of is true for an empty list, so that case is tested first. Lines without a sight don't
    // count.
    return !m_axSights.empty() &&
           std::ranges::all_of(m_axSights, [&](const Sight& sight) { return IsDone(sight.m_iLine); });
}

// The lesson shows one after the other.
bool CPhotographyListTask::IsWanted(const Sight& sight) const {
    const bool isItsTurn = !m_xLesson || m_xLesson->GetWantedLine() == sight.m_iLine;
    return sight.Get() && isItsTurn && !IsDone(sight.m_iLine);
}

void CPhotographyListTask::Highlight(bool on) const {
    for (const Sight& sight : m_axSights) {
        const CPhotographyTarget* target = sight.Get();
        if (!target) continue;
        if (on && !IsDone(sight.m_iLine)) {
            target->StartHighlight();
        } else {
            target->StopHighlight();
        }
    }
}

// ---- Its course

bool CPhotographyListTask::Start() {
    if (m_axSights.empty()) {
        qkPrintf("Photos \"%s\": there is nothing to photograph\n", GetName().c_str());
        return false;
    }
    // This comes first: Highlight leaves out lines that have a photo, and a lesson made earlier
    // would be thrown away here.
    ResetState();
    Highlight(true);
    if (GetTaskId() == CTaskPhotoTutorial) m_xLesson.emplace(GetWorld()).Begin();
    return CTaskGroupNode::Start();
}

bool CPhotographyListTask::End() {
    m_xLesson.reset();
    LowerCamera();
    return CTaskGroupNode::End();
}

bool CPhotographyListTask::Cancel() {
    for (Sight& sight : m_axSights) sight.m_fPhoto = 0;
    Highlight(false);
    return End();
}

void CPhotographyListTask::LowerCamera() {
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->m_xCamera.Lower();
}

void CPhotographyListTask::Update() {
    CTaskGroupNode::Update();
    if (!IsActive()) return;
    if (m_xLesson) m_xLesson->Update([this](size_t line) { return IsDone(line); }, m_axSights.size());
    // In the tutorial the task goes on until the lesson is over and nobody speaks, even if all
    // photos are taken.
    const bool isTaught = !m_xLesson || (m_xLesson->IsOver() && !CIsSpeaking());
    if (IsAllDone() && isTaught && GetSettings()->m_bEndsItself) EndByItself();
}

void CPhotographyListTask::EndByItself() {
    const CECPhotographyListTask& settings = *GetSettings();
    CPhoneStore* phone = CPhoneStore::Find();
    // Without a phone or one of the two keys there is no message, but the task is completed all
    // the same.
    if (phone && settings.m_bSendsMessage && settings.m_xSender.m_iKey && settings.m_xMessage.m_iKey) {
        phone->AddTextMessage({.m_xTextKey = settings.m_xMessage.m_iKey,
                               .m_xSenderKey = settings.m_xSender.m_iKey,
                               .m_bTextOnly = settings.m_bMessageFlag != 0});
    }
    CTasks::Get().CompleteTask(GetTaskId());
}

// ---- Photos

bool CPhotographyListTask::IsPhotoTargetInView() {
    return std::ranges::any_of(m_axSights, [&](const Sight& sight) {
        return IsWanted(sight) && sight.Get()->Evaluate().GetTotal() >= GetSettings()->m_fMinScore;
    });
}

std::optional<float> CPhotographyListTask::WantsPhoto() {
    if (m_xLesson) m_xLesson->OnPhoto();
    Sight* best = nullptr;
    // A sight must beat the minimum and then the best one before it: with a minimum of 0.3, scores
    // of 0.5 and 0.7 pick the second. Unwanted sights count as 0.
    float score = GetSettings()->m_fMinScore;
    for (Sight& sight : m_axSights) {
        const float own = IsWanted(sight) ? sight.Get()->Evaluate().GetTotal() : 0;
        if (own > score) best = &sight, score = own;
    }
    if (!best) return std::nullopt;
    qkPrintf("Photos: \"%s\" is done, with %.2f\n", best->Get()->GetName().c_str(), double(score));
    best->m_fPhoto = score;
    best->Get()->StopHighlight();
    LowerCamera();
    // The line is done by now, whatever is returned. After a photo of 0.6, one of 0.5 for another
    // line gives nullopt, and m_fBestPhoto stays 0.6.
    if (!GetTaskSettings().m_bWantsPhotos || score <= m_fBestPhoto) return std::nullopt;
    m_fBestPhoto = score;
    return score;
}

std::vector<CTaskDetail> CPhotographyListTask::FillTaskDetails() const {
    const auto* table = GetSettings()->m_pxTexts.As<CVWorldNodeDataTable>();
    std::vector<CTaskDetail> details;
    if (!table) return details;
    for (const Ref<CECEntityClass>& row : table->m_apxRows) {
        const auto* text = dynamic_cast<const CECStringListDTHeader*>(row.Get());
        // The size before the push is the number of the new row, so a row of another type takes up
        // no line.
        if (text) details.push_back({CFindText(text->m_xText.m_iKey), IsDone(details.size())});
    }
    if (!GetSettings()->m_bShowsNextOnly) {
        details.resize(std::min(details.size(), GetMembers().size()));
        return details;
    }
    // The row is chosen by how many lines are done, not by which: with two done, it is "3" and the
    // third text.
    size_t done = CountDone(0, MostPhotoLines);
    if (done >= details.size()) return {};
    return {{qkSprintfWide(u"%d %S", int(done + 1), details[done].m_sText)}};
}

// ---- In the save

void CPhotographyListTask::WriteState(ByteWriter& block) const {
    block.Write(m_fBestPhoto);
    for (bool value : {IsActive(), IsAllDone()}) block.Write(uint32_t(value));
    for (size_t line = 0; line < MostPhotoLines; ++line) {
        block.Write(uint32_t(std::ranges::count(m_axSights, line, &Sight::m_iLine)));
        for (const Sight& sight : m_axSights) {
            if (sight.m_iLine == line) block.Write(sight.m_fPhoto);
        }
    }
    for (bool value : {m_xLesson.has_value(), m_xLesson && m_xLesson->HasPhoto()}) block.Write(uint32_t(value));
    block.Write(uint32_t(m_xLesson ? m_xLesson->GetSavedStep() : 0));
}

// A line that has other sights by now begins anew.
void CPhotographyListTask::ReadState(ByteReader& block) {
    ResetState();
    m_fBestPhoto = block.Read<float>();
    block.Skip(2 * sizeof(uint32_t));  // the manager knows whether it runs, and the lines whether they are done
    for (size_t line = 0; line < MostPhotoLines; ++line) {
        std::vector<float> photos(block.ReadCount(sizeof(float)));
        for (float& photo : photos) photo = block.Read<float>();
        // The photos have been read already, so leaving out a line keeps the rest of the block in
        // step. Its sights stay at the 0 from ResetState.
        if (std::ranges::count(m_axSights, line, &Sight::m_iLine) != ptrdiff_t(photos.size())) continue;
        auto photo = photos.begin();
        for (Sight& sight : m_axSights) {
            if (sight.m_iLine == line) sight.m_fPhoto = *photo++;
        }
    }
    block.Skip(2 * sizeof(uint32_t));
    const auto step = block.Read<uint32_t>();
    if (IsActive() && GetTaskId() == CTaskPhotoTutorial) m_xLesson.emplace(GetWorld()).GoOnWith(step);
    if (IsActive()) Highlight(true);  // another list may share a target
}

void CPhotographyListTask::ResetState() {
    m_xLesson.reset();
    m_fBestPhoto = 0;
    for (Sight& sight : m_axSights) sight.m_fPhoto = 0;
}

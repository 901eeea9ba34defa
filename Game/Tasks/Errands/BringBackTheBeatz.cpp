/*
 * Sends the girl to the things listed in a data table and talks with each until enough are done.
 * Link fills m_axThings, and its indices serve both the running talk and the save. Update offers a
 * talk, Talk starts it and notes the index in m_iTalking, and the first update after its end
 * passes that index to OnTalked. If there is a person, she must then return to them; otherwise the
 * task completes at once.
 */
#include "Game/Tasks/Errands/BringBackTheBeatz.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Texts.h"
#include "Game/Common/WorldIcons.h"
#include "Veltra/World/Nodes/DataTable.h"

CBringBackTheBeatz::CBringBackTheBeatz() {
    m_iPasses = CVPassSolid | CVPassTranslucent;
    m_bCulled = false;  // the icons are elsewhere
}

// ---- Its things

void CBringBackTheBeatz::Link() {
    CTaskNode::Link();
    const auto* table = GetSettings() ? GetSettings()->m_pxThings.As<CVWorldNodeDataTable>() : nullptr;
    if (!table) return;
    for (const Ref<CECEntityClass>& row : table->m_apxRows) {
        // Rows of another type are passed over, so an index in m_axThings need not be the row's
        // index in the table.
        if (const auto* thing = dynamic_cast<const CECBringBacktheBeatzDTHeader*>(row.Get())) {
            m_axThings.push_back({thing});
        }
    }
}

size_t CBringBackTheBeatz::CountDone() const {
    return size_t(std::ranges::count(m_axThings, true, &Thing::m_bDone));
}

// ---- Its course

bool CBringBackTheBeatz::CanStart() {
    const auto isThere = [](const Thing& thing) { return bool(thing.m_pxRow->m_pxThing); };
    return CGetPlayedGirl() && CConversations::Find() && std::ranges::all_of(m_axThings, isThere);
}

bool CBringBackTheBeatz::Start() {
    // Keeps only the row; stage and done flag go back to their defaults, so the task can be
    // started again.
    for (Thing& thing : m_axThings) thing = {thing.m_pxRow};
    m_iTalking.reset();
    LetPersonOffer(false);
    return CTaskNode::Start();
}

bool CBringBackTheBeatz::End() {
    LetPersonOffer(true);
    return CTaskNode::End();
}

// Who sends her may be one of those whom she visits: then the task speaks for them.
bool CBringBackTheBeatz::IsPersonVisited() const {
    return GetPerson() && std::ranges::any_of(m_axThings, [this](const Thing& thing) {
               return thing.m_pxRow->m_pxThing.Get() == GetPerson();
           });
}

// While the task runs, a visited person must not offer a talk of their own beside the task's.
// Start and ReadState switch it off, End switches it on again. Anybody who isn't visited is left
// alone.
void CBringBackTheBeatz::LetPersonOffer(bool on) const {
    auto* person = dynamic_cast<CNPC*>(GetPerson());
    if (person && IsPersonVisited()) person->m_bOffersTalk = on;
}

void CBringBackTheBeatz::Update() {
    CTaskNode::Update();
    if (CIsConversationRunning()) return;
    // Emptied before the call, because OnTalked may start the next talk and set m_iTalking anew.
    if (m_iTalking) return OnTalked(*std::exchange(m_iTalking, {}));
    if (AreEnoughDone() && GetPerson()) {
        constexpr float Near = 150;
        if (!CIsGirlWithin(GetPerson(), Near) || CLock::IsLocked(CLocked::Prompts)) return;
        m_bWantsUpdate = false;
        return CompleteSelf();
    }
    // Searched from the back: if things 1 and 4 are both within reach, 4 is offered.
    const auto near = std::ranges::find_if(m_axThings | std::views::reverse, [](const Thing& thing) {
        return CIsGirlWithin(thing.m_pxRow->m_pxThing.Get(), CTalkDistance);
    });
    if (near == m_axThings.rend()) return;
    // Dereferencing the reverse iterator gives the element itself, so its distance from the start
    // is the ordinary index.
    const size_t thing = size_t(&*near - m_axThings.data());
    if (COfferTask(near->m_pxRow->m_pxThing.Get(), near->m_pxRow->m_xPrompt.m_iKey)) Talk(thing);
}

void CBringBackTheBeatz::Talk(size_t thing) {
    // If the conversation doesn't play, m_iTalking stays empty and the thing is offered again.
    if (CConversations::Get().Play(m_axThings[thing].GetConversation())) m_iTalking = thing;
}

// Of the stolen instruments, Lumie gives hers only after Zelie.
bool CBringBackTheBeatz::MayAdvance(const Thing& thing) const {
    if (GetTaskId() != CTaskStolenInstruments || thing.m_pxRow->m_pxThing.m_iName != Name("lumie")) return true;
    return std::ranges::any_of(m_axThings, [](const Thing& other) {
        return other.m_pxRow->m_pxThing.m_iName == Name("zelie") && other.m_iStage > 0;
    });
}

// True: it is done now.
bool CBringBackTheBeatz::Advance(Thing& thing) const {
    // Kept from before the step, since both flags belong to the conversation just held: after
    // stage 0 has moved on to 1, m_abDone[0] still decides.
    const size_t stage = thing.m_iStage;
    if (stage >= std::size(thing.m_pxRow->m_abDone)) return false;
    if (thing.m_pxRow->m_abAdvances[stage] && MayAdvance(thing)) ++thing.m_iStage;
    // The exchange makes this true only the first time that the thing becomes done.
    return thing.m_pxRow->m_abDone[stage] && !std::exchange(thing.m_bDone, true);
}

void CBringBackTheBeatz::OnTalked(size_t talked) {
    const bool isDone = Advance(m_axThings[talked]);
    if (AreEnoughDone()) {
        // With a person the task isn't over yet: Update completes it when she is near them and
        // prompts aren't locked.
        if (GetPerson()) return RequestReminder();
        m_bWantsUpdate = false;
        CompleteSelf();
    }
    // A thing that has just become done talks once more without a prompt. After that talk Advance
    // returns false, so this doesn't go on for ever.
    if (isDone) Talk(talked);
}

// ---- What is seen of it

void CBringBackTheBeatz::RenderPass(CVPass pass, const CVPortalView*) {
    if (!m_bWantsUpdate) return;
    for (const Thing& thing : m_axThings) {
        const CVWorldNode* node = thing.m_pxRow->m_pxThing.Get();
        // Once enough are done, the other icons go, and one stays only over a thing that is also
        // the person to return to.
        if (!node || !node->m_pxWorldTransform || (AreEnoughDone() && node != GetPerson())) continue;
        CDrawWorldIcon(GetSettings()->m_xIcon, node->m_pxWorldTransform->m_xPosition, pass);
    }
}

Name CBringBackTheBeatz::GetReminderText() const {
    return AreEnoughDone() && GetPerson() ? GetSettings()->m_xReminder.m_iKey : Name();
}

// The ticks count how many are done, not which.
std::vector<CTaskDetail> CBringBackTheBeatz::FillTaskDetails() const {
    const auto& lines = GetSettings()->m_axDetails;
    std::vector<CTaskDetail> details;
    // No more lines than the settings hold: with 4 needed and 3 lines there are 3 details, and
    // after two visits the first two are ticked.
    for (size_t i = 0; i < std::min<size_t>(GetSettings()->m_iNeeded, std::size(lines)); ++i) {
        details.push_back({CFindText(lines[i].m_iKey), i < CountDone()});
    }
    return details;
}

// ---- In the save

void CBringBackTheBeatz::WriteState(ByteWriter& block) const {
    const uint32_t count = uint32_t(m_axThings.size());
    block.Write(count);
    block.Write(count);  // whose prompt is shown: that shows itself again
    block.Write(int32_t(m_iTalking ? m_axThings[*m_iTalking].GetConversation() : CNoConversation));
    // The count stands for nobody, as it is one past the last index: with 5 things, 0 to 4 name a
    // thing and 5 none.
    block.Write(uint32_t(m_iTalking.value_or(count)));
    for (const Thing& thing : m_axThings) {
        block.Write(uint8_t(thing.m_iStage));
        block.Write(thing.m_bDone);
    }
    block.Write(uint8_t(CountDone()));
    block.Write(m_bWantsUpdate);
    block.Write(IsPersonVisited());
}

void CBringBackTheBeatz::ReadState(ByteReader& block) {
    ByteReader::Check(block.Read<uint32_t>() == m_axThings.size(), "number of things");
    // Passes over the prompt and the conversation, four bytes each; the index that follows is
    // enough to know who was talking.
    block.Skip(8);
    const size_t talking = block.Read<uint32_t>();
    for (Thing& thing : m_axThings) {
        thing.m_iStage = block.Read<uint8_t>();
        // The stage has to name a conversation of the row, so a larger one is refused.
        ByteReader::Check(thing.m_iStage < std::size(thing.m_pxRow->m_aiConversations), "stage of a conversation");
        thing.m_bDone = block.Read<uint8_t>();
    }
    if (talking < m_axThings.size()) m_iTalking = talking;
    // Whether the person offers a talk is kept in the person and not in this block, so an active
    // task has to switch it off again.
    if (IsActive()) LetPersonOffer(false);
}

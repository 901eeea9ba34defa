#include "Game/Tasks/Photography/PhotographyListTask.h"

#include <algorithm>
#include <set>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/TextRecords.h"
#include "Game/Common/Texts.h"
#include "Game/Progress/PhoneStore.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/World/Nodes/DataTable.h"

constexpr size_t MostPhotoLines = 12, MostSightsALine = 4;
constexpr float FromAfar = 4000;  // through her camera

// ---- Its lines

void CPhotographyListTask::Link() {
    CTaskNode::Link();
    m_axSights.clear();
    const auto* settings = GetSettings();
    if (!settings) return;
    for (size_t i = 0; i < GetMembers().size(); ++i) {
        const auto* target = GetMembers()[i].As<CPhotographyTarget>();
        if (!target) continue;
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
    return std::ranges::all_of(m_axSights, [&](const Sight& sight) { return IsDone(sight.m_iLine); });
}

bool CPhotographyListTask::IsWanted(const Sight& sight) const {
    return sight.Get() && !IsDone(sight.m_iLine);
}

void CPhotographyListTask::Highlight(bool on) const {
    for (const Sight& sight : m_axSights) {
        if (sight.Get()) sight.Get()->Highlight(on && !IsDone(sight.m_iLine));
    }
}

// ---- Its course

bool CPhotographyListTask::Start() {
    if (m_axSights.empty()) {
        qkPrintf("Photos \"%s\": there is nothing to photograph\n", GetName().c_str());
        return false;
    }
    ResetState();
    Highlight(true);
    if (GetTaskId() == CTaskPhotoTutorial) {
        m_xLesson.emplace(GetWorld()).Begin();
        TurnToSight();
    }
    return CTaskNode::Start();
}

// To the nearest. Else the first thing before her lens is the one who has sent her.
void CPhotographyListTask::TurnToSight() const {
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    std::optional<qmVector> nearest;
    for (const Sight& sight : m_axSights) {
        if (!sight.Get()) continue;
        qmVector way = sight.Get()->m_pxWorldTransform->m_xPosition - girl->m_pxWorldTransform->m_xPosition;
        way.y = 0;
        if (!nearest || qmVectorLength(way) < qmVectorLength(*nearest)) nearest = way;
    }
    if (nearest) girl->Face(*nearest);
}

bool CPhotographyListTask::End() {
    m_xHud.Hide();
    m_xLesson.reset();
    LowerCamera();
    m_bSeesNext = false;
    Advise();
    Highlight(false);
    return CTaskNode::End();
}

// What hangs higher than that, as a sine, she can't look at: she stands below it.
constexpr float Steep = 0.77f;

// She is as near to it as the place from which it is seen best, but not below it. Until she has gone away again nothing
// changes that: else each tree that she passes would send her back.
static bool SeesSight(const CPhotographyTarget& sight, const CVWorldNode& view) {
    constexpr float Spare = 60, Away = 300, SteepAgain = 0.65f;
    const CHubPlayer* girl = CGetPlayedGirl();
    const qmVector& there = sight.m_pxWorldTransform->m_xPosition;
    const float best = qmDistance(view.m_pxWorldTransform->m_xPosition, there);
    const bool saw = girl && CTasks::Get().FindGoal() == &sight;
    if (girl && qmVectorNormalise(there - girl->m_pxWorldTransform->m_xPosition).y > (saw ? Steep : SteepAgain))
        return false;
    if (saw) return qmDistance(girl->m_pxWorldTransform->m_xPosition, there) < best + Away;
    return sight.FindForGirl(best + Spare).has_value();
}

const CPhotographyListTask::Sight* CPhotographyListTask::FindNext() const {
    const auto next = std::ranges::find_if(m_axSights, [&](const Sight& sight) { return IsWanted(sight); });
    return next == m_axSights.end() ? nullptr : &*next;
}

// To where the next one is seen from. There the arrow shows the sight itself, which may hang high. To people, who may
// stand behind anything, it leads all the way. Then to who has sent her.
void CPhotographyListTask::LeadToNext() {
    const Sight* next = IsAboutButtons() ? nullptr : FindNext();
    m_bSeesNext = false;
    if (IsAllDone() && GetPerson()) CTaskManager::Find()->SetReminder(GetTaskId(), "PHOTOS_TAKEN");
    if (!next) return LeadTo(IsAllDone() ? GetPerson() : nullptr);
    if (CVWorldNode* person = next->Get()->GetSubject()) {
        constexpr float Near = 500;
        m_bSeesNext = next->Get()->FindForGirl(Near).has_value();
        return LeadTo(person);
    }
    CVWorldNode* view = GetWorld().FindNode(next->Get()->GetName() + " View");
    m_bSeesNext = view && SeesSight(*next->Get(), *view);
    LeadTo(view && !m_bSeesNext ? view : next->m_xTarget.Get());
    if (m_xLesson) m_xLesson->SeeSight(m_bSeesNext);
}

// For some seconds.
void CPhotographyListTask::ShowCount() {
    std::set<size_t> lines;
    for (const Sight& sight : m_axSights) lines.insert(sight.m_iLine);
    m_xHud.SetCount(int(CountDone(0, MostPhotoLines)));
    m_xHud.SetTotal(int(lines.size()));
    m_xHud.Show({CTaskHud::Part::TaskCount});
    m_xCountTime.Begin(6);
}

void CPhotographyListTask::LowerCamera() const {
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->m_xCamera.Lower();
}

void CPhotographyListTask::Update() {
    CTaskNode::Update();
    if (!IsActive()) return;
    CShowWhetherWanted(*this);
    Advise();
    if (!m_xMissedTime.IsOver()) m_xMissedTime.Update();
    if (!m_xCountTime.IsOver()) {
        m_xCountTime.Update();
        if (m_xCountTime.IsOver()) m_xHud.Hide(1);
    }
    const bool isNamed = CTaskManager::Find()->IsNamed(GetTaskId());
    m_bSeesNext &= isNamed;
    if (isNamed || IsAllDone()) LeadToNext();
    if (isNamed && m_xLesson) {
        m_xLesson->Update([this](size_t line) { return IsDone(line); }, m_axSights.size());
    } else if (m_xLesson) {
        m_xLesson->Pause();
    }
    bool isOver = IsAllDone() && (!m_xLesson || (m_xLesson->IsOver() && !CIsSpeaking()));
    bool isToldOf = GetTaskSettings().m_bTalksAtEnd && GetPerson();
    if (isOver && GetSettings()->m_bEndsItself && (!isToldOf || Meets(GetPerson()))) EndByItself();
}

bool CPhotographyListTask::Meets(const CVWorldNode* client) {
    return !CIsSceneRunning() && !CLock::IsLocked(CLocked::Prompts) && CIsGirlNear(client, CTalkDistance);
}

void CPhotographyListTask::EndByItself() {
    const CECPhotographyListTask& settings = *GetSettings();
    CPhoneStore* phone = CPhoneStore::Find();
    if (phone && settings.m_bSendsMessage && settings.m_xSender.m_iKey && settings.m_xMessage.m_iKey) {
        phone->AddTextMessage({.m_xText = settings.m_xMessage.m_iKey,
                               .m_xSender = settings.m_xSender.m_iKey,
                               .m_bTextOnly = settings.m_bMessageFlag != 0});
    }
    CompleteSelf();
}

// ---- Photos

// Whoever follows somebody photographs nothing else: it would lead her away.
static bool IsOccupied() {
    return CLock::IsLocked(CLocked::Girl);
}

bool CPhotographyListTask::IsPhotoTargetInView() {
    float least = GetSettings()->m_fMinScore;
    return !IsOccupied() && std::ranges::any_of(m_axSights, [&](const Sight& sight) {
        return IsWanted(sight) && sight.Get()->Evaluate(least) > 0;
    });
}

std::pair<CPhotographyListTask::Sight*, float> CPhotographyListTask::FindShown() {
    std::pair<Sight*, float> shown{nullptr, GetSettings()->m_fMinScore};
    for (Sight& sight : m_axSights) {
        const float own = IsWanted(sight) ? sight.Get()->Evaluate(shown.second) : 0;
        if (own > shown.second) shown = {&sight, own};
    }
    return shown;
}

// Whom she stands before, or the one that the city names, unless it is behind her, or else the nearest. Through her
// camera: whoever is before her, or else what she looks at.
std::optional<CPhotoSight> CPhotographyListTask::FindSight() const {
    constexpr float Reach = 2000, Beside = 250;
    const CHubPlayer* girl = CGetPlayedGirl();
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!girl || !camera) return std::nullopt;
    const bool looks = girl->m_xCamera.IsUp();
    const auto& view = camera->GetView();
    std::optional<CPhotoSight> best;
    float least = 0;
    for (const Sight& sight : m_axSights) {
        const auto seen = IsWanted(sight) ? sight.Get()->FindForGirl(looks ? FromAfar : Reach) : std::nullopt;
        if (!seen) continue;
        const qmVector eye = looks ? view.m_xPosition : girl->m_pxWorldTransform->m_xPosition;
        const float ahead = qmDot(qmVectorNormalise(seen->m_xPlace - eye), qmQuatAxisZ(view.m_xRotation));
        float away = qmDistance(seen->m_xPlace, girl->m_pxWorldTransform->m_xPosition);
        if (looks) {
            away = (away < Beside ? 0 : 1) - ahead;
        } else if (&sight == FindNext() && ahead > 0) {
            away = std::min(away, Beside);
        }
        if (!best || away < least) best = seen, least = away;
    }
    return best;
}

// What the picture is aimed at, and what it lacks: of the one that the city names also far away or at the edge.
std::pair<const CPhotographyListTask::Sight*, Name> CPhotographyListTask::FindFlaw() const {
    constexpr float Aimed = 110, Near = 2000;
    const Sight* next = FindNext();
    std::pair<const Sight*, Name> flaw{next, next ? next->Get()->FindFlaw(GetSettings()->m_fMinScore) : Name()};
    std::optional<CPhotoAim> best;
    for (const Sight& sight : m_axSights) {
        const auto aim = IsWanted(sight) ? sight.Get()->FindAim(GetSettings()->m_fMinScore) : std::nullopt;
        if (!aim || aim->m_fGap > Aimed || aim->m_fDistance > Near || (best && !(*aim < *best))) continue;
        best = aim;
        flaw = {&sight, aim->m_xFlaw};
    }
    return flaw;
}

// Where to turn to what the picture lacks, or to go.
static Name FindWay(const CPhotographyTarget& sight) {
    constexpr float InPicture = 0.85f;
    const CVCamera* lens = CVCamera::GetCurrent();
    if (!lens) return "PHOTO_WANTED";
    const CVTransform view = lens->GetView();
    const qmVector way = qmVectorNormalise(sight.m_pxWorldTransform->m_xPosition - view.m_xPosition);
    if (way.y > Steep) return "PHOTO_TOO_NEAR";
    const bool isAhead = qmDot(way, qmQuatAxisZ(view.m_xRotation)) > InPicture;
    if (isAhead || !sight.FindForGirl(FromAfar)) return "PHOTO_WANTED";
    return qmDot(way, qmQuatAxisX(view.m_xRotation)) < 0 ? Name("PHOTO_LEFT") : Name("PHOTO_RIGHT");
}

static qmVector FindAhead() {
    const CVCamera* lens = CVCamera::GetCurrent();
    return lens ? qmQuatAxisZ(lens->GetView().m_xRotation) : qmVector();
}

// Before what is wanted: the button of her camera.
void CPhotographyListTask::Advise() {
    const CHubPlayer* girl = CGetPlayedGirl();
    const bool looks = girl && girl->m_xCamera.IsUp() && !IsOccupied();
    const bool hasHands = !m_xLesson && !looks && !CLock::IsLocked(CLocked::Prompts);
    m_xButton.Show(m_bSeesNext && hasHands ? CRaisedCamera::Help : Name());
    m_xSubtitles = looks && !IsAboutButtons() ? CLock(CLocked::Subtitles) : CLock();
    looks ? AdviseOnPicture() : m_xAdvice.Show({});
}

// While she looks through her camera: that a photo will do now, why it won't yet, or else what is wanted.
void CPhotographyListTask::AdviseOnPicture() {
    for (const Sight& sight : m_axSights) {
        if (IsWanted(sight)) sight.Get()->KeepMoving();
    }
    CLookThroughCityCamera();
    constexpr float SameWay = 0.99f;
    if (qmDot(FindAhead(), m_xMissedAhead) < SameWay) m_xMissedTime = {};
    const bool learnsButtons = m_xLesson && m_xLesson->GetStep() < CPhotoLesson::Lower;
    if (learnsButtons && m_xMissedTime.IsOver()) return m_xAdvice.Show({});
    if (const Sight* shown = FindShown().first) return m_xAdvice.Show("PHOTO_NOW", GetText(*shown));
    const auto [sight, flaw] = FindFlaw();
    if (flaw) return m_xAdvice.Show(flaw, GetText(*sight));
    if (!sight || !CTaskManager::Find()->IsNamed(GetTaskId())) return m_xAdvice.Show({});
    m_xAdvice.Show(m_xMissedTime.IsOver() ? FindWay(*sight->Get()) : Name("PHOTO_OTHER"), GetText(*sight));
}

std::optional<float> CPhotographyListTask::WantsPhoto() {
    if (IsOccupied()) return std::nullopt;
    if (m_xLesson) m_xLesson->OnPhoto();
    const auto [best, score] = FindShown();
    if (!best) {
        m_xMissedTime.Begin(4);
        m_xMissedAhead = FindAhead();
        if (IsAboutButtons()) CStopSpeech();  // she reads first what is on it
        return std::nullopt;
    }
    qkPrintf("Photos \"%s\": \"%s\" is on it, %.2f\n", GetName().c_str(), best->Get()->GetName().c_str(),
             double(score));
    best->m_fPhoto = score;
    Highlight(true);
    if (!IsAboutButtons()) LowerCamera();
    CTaskManager::Find()->Prefer(GetTaskId());  // she goes on with what she has begun
    ShowCount();
    if (!GetTaskSettings().m_bWantsPhotos || score <= m_fBestPhoto) return std::nullopt;
    m_fBestPhoto = score;
    return score;
}

std::u16string CPhotographyListTask::GetText(const Sight& sight) const {
    const auto* table = GetSettings()->m_pxTexts.As<CVWorldNodeDataTable>();
    if (!table || sight.m_iLine >= table->m_apxRows.size()) return {};
    const auto* text = dynamic_cast<const CECStringListDTHeader*>(table->m_apxRows[sight.m_iLine].Get());
    return text ? CFindText(text->m_xText.m_iKey) : std::u16string();
}

std::u16string CPhotographyListTask::GetStep() const {
    const Sight* next = IsAboutButtons() ? nullptr : FindNext();
    const std::u16string text = next ? GetText(*next) : std::u16string();
    return text.empty() ? text : qkSprintfWide(CFindText("PHOTO_OF"), text);
}

std::vector<CTaskDetail> CPhotographyListTask::FillTaskDetails() const {
    const auto* table = GetSettings()->m_pxTexts.As<CVWorldNodeDataTable>();
    std::vector<CTaskDetail> details;
    if (!table) return details;
    for (const Ref<CECEntityClass>& row : table->m_apxRows) {
        const auto* text = dynamic_cast<const CECStringListDTHeader*>(row.Get());
        if (text) details.push_back({CFindText(text->m_xText.m_iKey), IsDone(details.size())});
    }
    if (!GetSettings()->m_bShowsNextOnly) return details;
    size_t done = CountDone(0, MostPhotoLines);
    if (done >= details.size()) return {};
    return {{qkSprintfWide(u"%d %S", int(done + 1), details[done].m_sText)}};
}

// ---- In the save

void CPhotographyListTask::WriteState(ByteWriter& block) const {
    block.Write(m_fBestPhoto);
    block.Write(uint32_t(m_axSights.size()));
    for (const Sight& sight : m_axSights) block.Write(sight.m_fPhoto);
    block.Write(uint32_t(m_xLesson ? m_xLesson->GetStep() : 0));
}

void CPhotographyListTask::ReadState(ByteReader& block) {
    ResetState();
    float best = block.Read<float>();
    std::vector<float> photos(block.ReadCount(sizeof(float)));
    for (float& photo : photos) photo = block.Read<float>();
    auto step = block.Read<uint32_t>();
    if (photos.size() != m_axSights.size()) {  // another list by now
        if (IsActive()) BeginAnew();
        return;
    }
    m_fBestPhoto = best;
    for (size_t i = 0; i < photos.size(); ++i) m_axSights[i].m_fPhoto = photos[i];
    if (IsActive() && GetTaskId() == CTaskPhotoTutorial) m_xLesson.emplace(GetWorld()).GoOnWith(step);
    Highlight(IsActive());
}

void CPhotographyListTask::ResetState() {
    m_xLesson.reset();
    m_fBestPhoto = 0;
    for (Sight& sight : m_axSights) sight.m_fPhoto = 0;
}

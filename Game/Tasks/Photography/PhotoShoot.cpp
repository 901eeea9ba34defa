#include "Game/Tasks/Photography/PhotoShoot.h"

#include <algorithm>

#include "Game/Cameras/PhotoCamera.h"
#include "Game/Common/Hub.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Texts.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/ConvertTexture.h"
#include "Game/Progress/Progress.h"
#include "Game/Tasks/OnScreenPhoto.h"
#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"

constexpr CLocked TakenFromPhotographer[] = {CLocked::Steering, CLocked::Camera, CLocked::Girl, CLocked::Phone,
                                             CLocked::Prompts};
constexpr Name ShootHelp = "PHOTOSHOOT_BUTTONS", PrintsHelp = "PHOTOSHOOT_PRINTS", StarsHelp = "PHOTOSHOOT_STARS";
constexpr float Recognised = 0.4f, Good = 0.667f, Perfect = 0.95f;
constexpr float Still = 0.8f;   // what all of her is worth without a pose
constexpr float Great = 0.85f;  // worth a "Now!"

static CPhotoCamera* FindLens(CVMode_World& studio) {
    return dynamic_cast<CPhotoCamera*>(CCameraManager::FindCamera(studio));
}

// ---- The studio

CPhotoShoot::CPhotoShoot() {
    m_bAlwaysUpdated = true;
    m_iPasses = 0b0110;
    m_aiPriorities[2] = 90;  // prints lie before all else
    m_bCulled = false;
}

void CPhotoShoot::Join() {
    CTaskNode::Join();
    m_pxStar = CVResourceManager::Get().Request(MakeRef<CVTextureResource>(CVAnyPackage, Name("icon_star")),
                                                &GetWorld(), true);
    m_xTaken.emplace("phototaken", [this](const qkEvent&) { OnPhoto(); });
}

void CPhotoShoot::Leave() {
    m_xTaken.reset();
    m_pxMove = nullptr;
    m_xReminder.Withdraw();
    if (m_xShoot) ClearStage();
    CTaskNode::Leave();
}

void CPhotoShoot::Render(int pass, const CVPortalView* view) {
    CTaskNode::Render(pass, view);
    // Over the head of who is there it would only be a shade.
    const bool isShown = !m_xShoot && IsOpen() && !CIsGirlNear(this, GetSettings()->m_fRadius);
    if (isShown) CDrawWorldIcon(GetSettings()->m_xIcon, m_pxWorldTransform->m_xPosition, pass - 1);
    constexpr int LastPass = 2;
    if (m_xShoot && m_xShoot->m_bShowsPrints && pass == LastPass) DrawPrints();
}

// Her friends, as far as there are places and targets for them.
std::vector<CPhotoShoot::Model> CPhotoShoot::ListModels() const {
    std::vector<Model> models;
    const CECPhotoShoot& settings = *GetSettings();
    for (size_t i = 0; CHub::Find() && i < CGirlCount && models.size() < std::size(settings.m_apxPlaces); ++i) {
        CVWorldNode* girl = CHub::Get().FindGirl(CGirl(i));
        const ECNodeRef &place = settings.m_apxPlaces[models.size()], &first = settings.m_apxFirstTargets[i],
                        &second = settings.m_apxSecondTargets[i];
        if (!girl || girl == CGetPlayedGirl() || !place || !first || !second) continue;
        models.push_back({girl->GetRef(), place, settings.m_apxHomes[models.size()], {first, second}});
    }
    return models;
}

// ---- Its task

bool CPhotoShoot::Start() {
    bool hasCamera = GetSettings()->m_pxCamera && CCameraManager::Find(GetWorld());
    if (!hasCamera || ListModels().empty()) {
        qkPrintf("Photo shoot \"%s\": there is no %s\n", GetName().c_str(), hasCamera ? "model" : "camera");
        return false;
    }
    m_iPoints = 0;
    return CTaskNode::Start();
}

bool CPhotoShoot::End() {
    m_xReminder.Withdraw();
    if (m_xShoot) Finish(false);
    return CTaskNode::End();
}

CTaskEvaluation CPhotoShoot::GetEvaluation() const {
    return CTaskEvaluation(m_iPoints);
}

bool CPhotoShoot::Complete() {
    m_bDone = true;
    return CTaskNode::Complete();
}

void CPhotoShoot::Update() {
    CTaskNode::Update();
    if (m_pxMove && !m_pxMove->IsUnderWay()) m_pxMove = nullptr;
    if (!CGetPlayedGirl() || m_pxMove) return;
    m_xShoot ? Play() : Offer();
}

// Who is to be photographed herself finds nothing else to do here.
bool CPhotoShoot::IsOpen() const {
    return IsActive() || (m_bDone && !CTaskManager::Find()->IsNamed(CTaskPerfectPose));
}

constexpr float ShootRest = 1.5f;  // seconds: who goes on once too often doesn't begin anew

void CPhotoShoot::Offer() {
    constexpr int Reminder = 61;
    bool isOpen = IsOpen() && !CIsSceneRunning();
    const bool isReading = !IsActive() && CIsSpeechShown();
    if (isReading) m_xRest.Begin(ShootRest);
    m_xRest.Update();
    const bool isOffered = isOpen && (isReading || m_xRest.IsOver()) && CIsGirlNear(this, GetSettings()->m_fRadius);
    const Name offer = isReading ? "HELP_GO" : "CONTEXTHELP_PHOTOSHOOT";
    if (m_xOffer.Update(isOffered ? this : nullptr, offer)) return isReading ? CStopSpeech() : Begin();
    Name help = GetSettings()->m_xPrompt.m_iKey;
    const CVWorldNode* person = help && isOpen && IsActive() ? GetPerson() : nullptr;
    if (m_xReminder.Update(person, help) && CConversations::Find()) CConversations::Get().Start(Reminder);
}

// ---- On the stage

void CPhotoShoot::Begin() {
    m_xReminder.Withdraw();
    m_iPoints = 0;
    m_xShoot.emplace().m_axModels = ListModels();
    if (m_xShoot->m_axModels.empty()) return m_xShoot.reset();
    m_pxMove =
        std::make_unique<CMoveGirl>([this](CHubPlayer& girl) { SetUp(girl); }, CMoveGirl::Options{.m_fFade = 0.25f});
}

void CPhotoShoot::SetUp(CHubPlayer& photographer) {
    photographer.ResetMovement();
    photographer.SetSeen(false);
    for (CLocked what : TakenFromPhotographer) m_xShoot->m_axLocks.emplace_back(what);
    for (Model& model : m_xShoot->m_axModels) {
        auto& girl = *model.m_xGirl.As<CHubPlayer>();
        girl.SavePlace();
        girl.m_bSuspended = false;  // she poses
        girl.PlaceAtNode(*model.m_xPlace.Get(), true, false);
        model.m_xFreeze = girl.FreezeControls(false);
    }
    m_xShoot->m_xView = {GetWorld(), GetSettings()->m_pxCamera->GetId()};
    if (auto* camera = FindLens(GetWorld())) camera->LookAhead();
    CHub::Get().ShowPhotoHelp(true, false);
    CShowHeadline({});  // it would lie on their faces, as would each photo
    if (COnScreenPhoto::Find()) COnScreenPhoto::Get().m_bAllowed = false;
    CShowHelp(ShootHelp, CBeforePhotoHelp);
    // A task is given up as all tasks are.
    if (!IsActive()) {
        m_xShoot->m_xStop.emplace(CGetCancelLine(GetTaskId()), Name("CANCEL_ACTIVITY"), [this] { Finish(false); });
    }
    ShowWhoIsNext();
}

static constexpr struct {
    Name m_iName, m_iFace;
} Girls[CGirlCount] = {{"CHARACTER_MIREL", "face_mirel"},
                       {"CHARACTER_TAVI", "face_tavi"},
                       {"CHARACTER_QUILA", "face_quila"},
                       {"CHARACTER_ELOWA", "face_elowa"}};

static size_t GetGirl(const ECNodeRef& model) {
    return size_t(model.As<CHubPlayer>()->GetGirl());
}

bool CPhotoShoot::Poses() const {
    return GetModel().m_xGirl.As<CHubPlayer>()->GetPose() >= 0;
}

Name CPhotoShoot::GetModelName() const {
    return Girls[GetGirl(GetModel().m_xGirl)].m_iName;
}

void CPhotoShoot::ShowWhoIsNext() {
    m_xHud.SetTarget(GetModelName(), Girls[GetGirl(GetModel().m_xGirl)].m_iFace);
    m_xHud.SetCount(int(m_xShoot->m_iPhotos));
    m_xHud.SetTotal(int(m_xShoot->m_axModels.size() * PhotosOfEach));
    m_xHud.Show({CTaskHud::Part::Stop, CTaskHud::Part::TaskCount, CTaskHud::Part::Target});
}

void CPhotoShoot::Play() {
    CHub& hub = CHub::Get();
    constexpr float PhotoPause = 1, LongEnoughToRead = 2, PoseComes = 0.8f;
    std::vector<Model>& models = m_xShoot->m_axModels;
    m_xShoot->m_fPause += g_fFrameTime;
    m_xShoot->m_fPose += g_fFrameTime;
    const bool reads = m_xShoot->m_xVerdict && m_xShoot->m_fPause < LongEnoughToRead;
    if (reads) m_xShoot->m_xAdvice.Show(m_xShoot->m_xVerdict, m_xShoot->m_sVerdictOn);
    if (m_xShoot->m_iPhotos == models.size() * PhotosOfEach) {
        if (!reads) ShowPrints();
        return;
    }
    CLookThroughCityCamera();
    const CVWorldNode& model = *GetModel().m_xGirl.Get();
    CLieOver(COver::Face, CFindHead(model));
    CPhotoCamera* lens = WantsFace() && hub.IsPressed(CPadKey::Y) ? FindLens(GetWorld()) : nullptr;
    if (lens) lens->TiltTo(qmMatrixTransformPoint(model.m_pxWorldTransform->GetMatrix(), CFindFace(model)));
    const bool isGreat = Judge() >= Great;
    hub.m_bSeesPhotoTarget |= isGreat;
    const Name now = WantsFace() || Poses() ? "PHOTO_NOW" : "PHOTOSHOOT_NOW";  // a pose would move her face away
    const Name advice = m_xShoot->m_bWaitsForPose ? Name("PHOTOSHOOT_WAIT") : isGreat ? now : FindFlaw();
    if (!reads) m_xShoot->m_xAdvice.Show(advice, CFindText(GetModelName()));
    CPhotoCapture* photo = CPhotoCapture::Find();
    m_xShoot->m_bWaitsForPose |= m_xShoot->m_fPause >= PhotoPause && hub.IsPressed(CPadKey::A);
    if (photo && m_xShoot->m_bWaitsForPose && m_xShoot->m_fPose >= PoseComes) {
        m_xShoot->m_bWaitsForPose = false;
        photo->BeginPhotoCapture(true);
    }
    const bool isAsked = hub.IsPressed(CPadKey::B);
    m_xShoot->m_bPoses |= isAsked;
    if (isAsked || (m_xShoot->m_bPoses && !Poses())) ChangePoses();
}

// Hers at once, and those of the others when they have done with theirs.
void CPhotoShoot::ChangePoses() {
    constexpr int PosesOfModels = 24;
    for (const Model& model : m_xShoot->m_axModels) {
        auto& girl = *model.m_xGirl.As<CHubPlayer>();
        const bool isHers = &model == &GetModel();
        int pose = qkRandom() % PosesOfModels;
        if (pose == girl.GetPose()) pose = (pose + 1) % PosesOfModels;
        if (isHers ? girl.ChangePose(pose) : girl.PlayPose(pose)) m_xShoot->m_fPose *= !isHers;
    }
}

// ---- Photos

const CPhotographyTarget* CPhotoShoot::GetWanted() const {
    return GetModel().m_axTargets[m_xShoot->m_iPhotos % PhotosOfEach].As<CPhotographyTarget>();
}

// All of her is on the photo only without zoom.
bool CPhotoShoot::IsTooNear() const {
    const auto* camera = FindLens(GetWorld());
    return !WantsFace() && camera && camera->GetZoom() > 1;
}

float CPhotoShoot::Judge() const {
    const CPhotographyTarget* target = GetWanted();
    return target && !IsTooNear() ? target->Evaluate(Good) : 0;
}

// Where to turn, unless she, or her face, is as near to the middle as that.
Name CPhotoShoot::FindWay(float least) const {
    constexpr qmVector Middle{0, 62, 0};
    const CVWorldNode& girl = *GetModel().m_xGirl.Get();
    const CVOverlayRectangle part = WantsFace() ? CFindHead(girl) : CFindOnScreen(girl, Middle, 0, 0);
    const float aside = (part.m_fLeft + part.m_fRight) / 2, height = (part.m_fTop + part.m_fBottom) / 2;
    if (std::max(std::abs(aside), std::abs(height)) <= least) return {};
    if (std::abs(aside) > std::abs(height)) return aside < 0 ? "PHOTOSHOOT_LEFT" : "PHOTOSHOOT_RIGHT";
    if (WantsFace()) return height > 0 ? "PHOTOSHOOT_FACE_UP" : "PHOTOSHOOT_FACE_DOWN";
    return height > 0 ? "PHOTOSHOOT_UP" : "PHOTOSHOOT_DOWN";
}

// Why a photo won't do yet.
Name CPhotoShoot::FindFlaw() const {
    if (const Name way = FindWay(CScreen.m_fRight)) return way;
    if (IsTooNear()) return "PHOTOSHOOT_BACK";
    const auto* camera = FindLens(GetWorld());
    return WantsFace() && camera && camera->GetZoom() == 1 ? Name("PHOTOSHOOT_FACE") : FindWay(0);
}

// How good it was, and what would be better still.
void CPhotoShoot::Comment(float score) {
    Shoot& shoot = *m_xShoot;
    const bool isThere = !FindWay(CScreen.m_fRight);
    const auto other = std::ranges::find_if(shoot.m_axModels, [&](const Model& model) {
        return &model != &GetModel() && std::ranges::any_of(model.m_axTargets, [&](const ECNodeRef& target) {
            const auto* part = target.As<CPhotographyTarget>();
            return part && part->Evaluate(isThere ? Good : Recognised) > 0;
        });
    });
    const Name flaw = FindFlaw();
    shoot.m_sVerdictOn =
        score > 0 ? qkSprintfWide(u"%i", int(100 * score)) : qkSprintfWide(CFindText(flaw), CFindText(GetModelName()));
    if (score >= Perfect) {
        shoot.m_xVerdict = "PHOTOSHOOT_PERFECT";
    } else if (score > 0 && !WantsFace() && !Poses()) {
        shoot.m_xVerdict = "PHOTOSHOOT_STILL";
    } else if (score > 0) {
        const Name better = GetWanted()->FindFlaw(Perfect);
        shoot.m_xVerdict = CIsAside(better)                ? "PHOTOSHOOT_ASIDE"
                           : better == Name("PHOTO_SMALL") ? "PHOTOSHOOT_SMALL"
                                                           : "PHOTOSHOOT_LOVELY";
    } else if (other != shoot.m_axModels.end()) {
        shoot.m_xVerdict = "PHOTOSHOOT_OTHER";
        shoot.m_sVerdictOn = CFindText(Girls[GetGirl(other->m_xGirl)].m_iName);
    } else if (flaw == Name("PHOTOSHOOT_FACE")) {
        shoot.m_xVerdict = "PHOTOSHOOT_MISSED_FACE";
    } else if (flaw == Name("PHOTOSHOOT_BACK")) {
        shoot.m_xVerdict = "PHOTOSHOOT_MISSED_HALF";
        shoot.m_sVerdictOn = CFindText(GetModelName());
    } else if (isThere) {
        shoot.m_xVerdict = "PHOTOSHOOT_NEARLY";
    } else {
        shoot.m_xVerdict = ++shoot.m_iMissed % 2 ? "PHOTOSHOOT_MISSED" : "PHOTOSHOOT_MISSED_2";
    }
}

// The shoot listens to photos itself, since the photo manager asks only tasks that run.
void CPhotoShoot::OnPhoto() {
    m_xWantedPhoto.reset();
    if (!m_xShoot || m_pxMove || m_xShoot->m_iPhotos == m_xShoot->m_axModels.size() * PhotosOfEach) return;
    CLookThroughCityCamera();
    m_xShoot->m_fPause = 0;
    const float score = Judge() * (WantsFace() || Poses() ? 1 : Still);
    qkPrintf("Photo shoot: photo %zu, %.2f\n", m_xShoot->m_iPhotos + 1, double(score));
    Comment(score);
    m_xShoot->m_xAlbumLock = score > 0 ? CLock() : CLock(CLocked::Album);
    if (score == 0) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
        return;
    }
    m_xShoot->m_bPoses = false;
    m_iPoints += int(score * float(GetReward()) / float(m_xShoot->m_axModels.size() * PhotosOfEach));
    if (IsActive()) m_xWantedPhoto = score;
    KeepPrint(score);
    if (++m_xShoot->m_iPhotos == m_xShoot->m_axModels.size() * PhotosOfEach) return;
    ShowWhoIsNext();
    auto* camera = FindLens(GetWorld());
    if (camera && !WantsFace()) camera->StepBack();  // whoever looks at a face finds nobody else
}

// ---- All photos are shown at the end, until she has seen them

void CPhotoShoot::KeepPrint(float score) {
    if (!CPhotoCapture::Find()) return;
    const qdTexture& photo = CPhotoCapture::Get().GetPicture();
    auto print = qdCreateTexture(photo.m_iWidth, photo.m_iHeight, photo.m_eFormat);
    if (CConvertTexture(*print, photo)) m_xShoot->m_axPrints.push_back({std::move(print), score >= Perfect});
}

void CPhotoShoot::ShowPrints() {
    constexpr float LongEnough = 10;
    if (!m_xShoot->m_axPrints.empty() && !std::exchange(m_xShoot->m_bShowsPrints, true)) {
        m_xShoot->m_fPause = 0;
        m_xShoot->m_xVerdict = {};
        m_xHud.Hide();
        for (const char* name : {"Viewfinder", "Zoom Label"}) CShowTree(GetWorld().FindNode(name), false);
        m_xShoot->m_xAdvice.Show({});
        CHideHelp(ShootHelp);
        CShowHelp(std::ranges::all_of(m_xShoot->m_axPrints, &Print::m_bPerfect) ? StarsHelp : PrintsHelp,
                  CBeforePhotoHelp);
        return;
    }
    bool isSeen = CHub::Get().IsPressed(CPadKey::A) || m_xShoot->m_fPause > LongEnough;
    if (m_xShoot->m_axPrints.empty() || isSeen) Finish(true);
}

// Two of each model, below each other. They are laid down one after the other.
void CPhotoShoot::DrawPrints() const {
    constexpr float Width = 178, Height = 118, Border = 8, StepX = 196, StepY = 136, Star = 40, Pause = 0.3f;
    const CVEngineObject& screen = CVEngineObject::Get();
    float x = float(screen.m_iScreenWidth) / 640, y = float(screen.m_iScreenHeight) / 480;
    constexpr qColour Shade{20, 12, 40, 80}, White{255, 255, 255, 127};
    qdFlatDrawing flat;
    qdDrawPicture(nullptr, qdGetScreenEdges(), Shade);
    for (size_t i = 0; i < m_xShoot->m_axPrints.size() && m_xShoot->m_fPause > Pause * float(i); ++i) {
        const Print& print = m_xShoot->m_axPrints[i];
        float left = StepX * (float(i / PhotosOfEach) - 1), top = StepY * (0.7f - float(i % PhotosOfEach));
        qdDrawPicture(nullptr, qdEdgesAround(left * x, top * y, (Width + Border) * x, (Height + Border) * y), White);
        qdDrawPicture(print.m_pxPicture.get(), qdEdgesAround(left * x, top * y, Width * x, Height * y));
        if (!print.m_bPerfect || !m_pxStar->Get()) continue;
        qdDrawPicture(m_pxStar->Get(),
                      qdEdgesAround((left + Width / 2) * x, (top + Height / 2) * y, Star * x, Star * y));
    }
}

// ---- From the stage

void CPhotoShoot::Finish(bool isDone) {
    m_pxMove = nullptr;
    auto place = [this, isDone](CHubPlayer& girl) {
        ClearStage();
        CVWorldNode* end = GetSettings()->m_pxEndPlace.Get();
        if (isDone && IsActive() && end) girl.PlaceAtNode(*end, true, false);
    };
    auto arrive = [this, isDone] {
        if (isDone) IsActive() ? CompleteSelf() : Pay();
    };
    m_pxMove = std::make_unique<CMoveGirl>(place, CMoveGirl::Options{.m_fFade = 0.25f, .m_fnArrived = arrive});
}

void CPhotoShoot::ClearStage() {
    if (!m_xShoot) return;
    if (CHubPlayer* photographer = CGetPlayedGirl()) photographer->SetSeen(true);
    for (Model& model : m_xShoot->m_axModels) {
        auto* girl = model.m_xGirl.As<CHubPlayer>();
        model.m_xFreeze = nullptr;
        if (!girl) continue;
        girl->StopAction({}, 0);
        girl->RestorePlace();
        if (model.m_xHome) girl->PlaceAtNode(*model.m_xHome.Get(), true, false);
    }
    for (Name help : {ShootHelp, PrintsHelp, StarsHelp}) CHideHelp(help);
    if (COnScreenPhoto::Find()) COnScreenPhoto::Get().m_bAllowed = true;
    if (CHub::Find()) CHub::Get().ShowPhotoHelp(false, false);
    m_xHud.Hide();
    m_xRest.Begin(ShootRest);
    m_xShoot.reset();
}

void CPhotoShoot::Pay() {
    constexpr int Fee = 100;
    qkPrintf("Photo shoot: another visit, %d\n", Fee);
    if (CProgress::Find()) CProgress::Get().AddMoney(Fee);
}

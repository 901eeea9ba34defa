/*
 * Lets her choose a line, pretends to send it for a moment and tells whether it arrived. The
 * request in the phone's memory decides the kind: with an answered message the page offers replies
 * to it, otherwise questions to a contact. It must be filled before the page is made. The state
 * goes from Writing to Sending to Sent; the outcome is settled at the start of Sending but shown
 * only at Sent.
 */
#include "Game/Phone/Pages/ComposePage.h"

#include "Game/Common/TextManager.h"
#include "Game/Common/Texts.h"
#include "Game/Phone/PhoneMode.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"

// Answers bear their numbers.
constexpr Name Questions[] = {"TEXT_HOWAREYOU", "TEXT_WHEREAREYOU", "TEXT_MEETME"};
// Index of the last question, and so also the count of those before it, which the constructor uses
// to copy the first two.
constexpr int Meet = 2;

// A reply counts on the answered message still being in the inbox and on a line set under its text
// key.
CPDAComposePage::CPDAComposePage(CGameMode_PDA& phone) : CPDAPage(phone) {
    const CPDAComposeRequest& request = phone.m_xMemory.m_xCompose;
    if (!request.m_iAnswered) {
        m_sHeading = qkSprintfWide(u"%S %S", CFindText("TEXT_STATE_TO"), CGetContactName(request.m_iContact));
        m_axLines.assign(Questions, Questions + Meet);
        bool mayMeet = request.m_iContact < CGirlCount && !phone.m_xMeetMe.m_bLocked;
        // It comes last, so a line's place in the list equals its question number whether or not
        // this one is offered. A lesson can ask for it even for a contact or at a time that would
        // otherwise rule it out.
        if (mayMeet || phone.m_xLessons.WantsQuestion(Meet)) m_axLines.push_back(Questions[Meet]);
    } else {
        const CPhoneStore& store = phone.m_xStore;
        const CPDAMessage& message = store.m_xInbox.m_axItems[store.m_xInbox.Find(*request.m_iAnswered)];
        m_sHeading = qkSprintfWide(u"%S %S", CFindText("TEXT_STATE_REPLYTO"), CGetSenderName(message));
        m_sOriginal = CWriteOriginal(message, phone.GetTexts());
        const CLineSet& answers = *phone.GetTexts()->FindLineSet(message.m_xTextKey);
        for (size_t i = 0; i < answers.m_iLines; ++i) m_axLines.push_back(answers.m_pxRow->m_axLines[i].m_iKey);
    }
    m_xLines.SetCount(m_axLines.size());
}

// The request lasts as long as the page. Clearing it keeps an old answered message from turning
// the next question into a reply.
CPDAComposePage::~CPDAComposePage() {
    m_xPhone.m_xMemory.m_xCompose = {};
}

// Reads the request, so it has to be called while the page still lives.
CPDAPageId CPDAComposePage::GetWayBack() const {
    return m_xPhone.m_xMemory.m_xCompose.m_iAnswered ? CPDAPageId::Messages : CPDAPageId::Contacts;
}

// ---- Each frame

CPDAPageId CPDAComposePage::Update() {
    constexpr float SendingTime = 3;
    if (m_eState == State::Writing) return UpdateWriting();
    m_fTime += g_fFrameTime;
    if (m_fTime >= SendingTime) m_eState = State::Sent;
    m_xPhone.ShowPrompts({.m_xAction = m_eState == State::Sent ? Name("PDA_CONTINUE") : Name()});
    // The button is asked for only once the text is sent, so a press during the three seconds
    // neither leaves nor makes a sound.
    return m_eState == State::Sent && IsPressed(CMenuPad::Accept) ? GetWayBack() : CPDAPageId::Compose;
}

CPDAPageId CPDAComposePage::UpdateWriting() {
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = "PDA_SEND"});
    if (IsPressed(CMenuPad::Back)) {
        // Notes which text she was about to answer; after a question this is empty.
        m_xPhone.m_xMemory.m_iMessage = m_xPhone.m_xMemory.m_xCompose.m_iAnswered;
        return GetWayBack();
    }
    // Asked of the pad directly, because Send may refuse and picks the sound itself.
    if (m_xPhone.GetPad().IsPressed(CMenuPad::Accept)) {
        Send(int(m_xLines.GetChosen()));
    } else {
        Move(m_xLines);
    }
    return CPDAPageId::Compose;
}

// A reply removes the text that it answers and always arrives; which line she chose makes no
// difference here. The request keeps the number, so the way back still leads to the messages.
void CPDAComposePage::Send(int line) {
    if (std::optional<uint8_t> answered = m_xPhone.m_xMemory.m_xCompose.m_iAnswered) {
        m_xPhone.m_xStore.RemoveInboxMessage(*answered);
        m_bArrived = true;
    } else {
        // A refused question leaves the state at Writing, and she can choose another line at once.
        if (!m_xPhone.m_xLessons.AllowsQuestion(line)) return m_xPhone.PlayUISound(CPhoneRefuses);
        m_bArrived = SendQuestion(line);
    }
    m_xPhone.PlayUISound(CPhoneChooses);
    m_eState = State::Sending;
}

// The friend's answer comes when the phone is put away.
bool CPDAComposePage::SendQuestion(int question) {
    int contact = m_xPhone.m_xMemory.m_xCompose.m_iContact;
    // A friend who can come sends no answer. If she can't, the question goes on like the other two
    // and gets a written one.
    if (question == Meet && m_xPhone.m_xMeetMe.RequestMeetMe(contact)) return true;
    // An answer to the same question is already on its way, so this counts as sent without adding
    // a second.
    if (!m_xPhone.m_xStore.IsNotPending(contact, question)) return true;
    // A running lesson may prescribe the answer, and then no line of the friend's is used up.
    Name answer = m_xPhone.m_xLessons.GetTutorialTextKey();
    CTextManager* texts = m_xPhone.GetTexts();
    if (!answer && texts) {
        // The friend's own lines come first; when she has none or they have run out, the general
        // set for the question serves.
        CLineSet* lines = texts->FindAnswers(Questions[question], contact);
        if (!lines || !lines->HasMoreLines()) lines = texts->FindLineSet(Questions[question]);
        if (lines) answer = lines->NextLine();
    }
    // With no line to send or no room in the inbox, the page will report a failure.
    if (!answer || m_xPhone.m_xStore.m_xInbox.IsFull()) return false;
    return m_xPhone.m_xStore.AddPendingMessage({.m_xTextKey = answer,
                                                .m_iContact = contact,
                                                .m_iKind = question,
                                                .m_iStyle = CPDAMessage::Reply,
                                                .m_xOriginalKey = Questions[question],
                                                .m_bReply = true});
}

// ---- What is seen

void CPDAComposePage::Draw(CPhoneScreen& screen) {
    m_eState == State::Writing ? DrawWriting(screen) : DrawSending(screen);
}

void CPDAComposePage::DrawWriting(CPhoneScreen& screen) const {
    constexpr float Left = -140, Icon = -30;
    // The original is never empty for a reply, as its frame holds at least a space, so this tells
    // the two kinds apart.
    const bool isReply = !m_sOriginal.empty();
    CPageText heading{.m_eAlign = qdAlignX::Left}, text = heading;
    float y = 140, gap = 15;
    if (isReply) {
        const qColour theirs{27, 25, 245, 127}, own{127, 0, 74, 127};
        screen.DrawText(m_sHeading, -160, 190, heading);
        screen.DrawTextKey("PDA_ORIGINAL", -160, y, heading);
        text.m_xColour = theirs;
        text.m_fWidth = 345;
        y = 100;
        // Each drawn text returns its height, and y moves down by it, so a long original pushes
        // the answers further down instead of running into them.
        y -= screen.DrawText(m_sOriginal, -160, y, text);
        y -= screen.DrawTextKey("PDA_REPLYMESSAGE", -160, y, heading);
        text.m_xColour = own;
        text.m_fWidth = 338;
        gap = 7;
    } else {
        screen.DrawTitle("PDA_SENDMESSAGE");
        y -= screen.DrawText(m_sHeading, -160, y, heading) + 20;
    }
    for (size_t i = 0; i < m_axLines.size(); ++i) {
        if (i == m_xLines.GetChosen())
            screen.DrawPicture("message_status_PDA", Left + Icon, y - 15, 40, 40, CPhoneScreen::GetPulse(),
                               {0, 0, 0.5f, 1});
        y -= screen.DrawTextKey(m_axLines[i], Left, y, text) + gap;
    }
}

void CPDAComposePage::DrawSending(CPhoneScreen& screen) const {
    bool isSent = m_eState == State::Sent;
    if (isSent) {
        screen.DrawPicture("message_status_PDA", 0, 70, 120, 120, 127, {0, 0, 0.5f, 1});
    } else {
        screen.DrawPicture("mail_read_icon_PDA", 0, 70, 120, 120, CPhoneScreen::GetPulse());
    }
    const Name outcome = m_bArrived ? "PDA_MESSAGE_SENT" : "PDA_MESSAGE_FAILED";
    float height = screen.DrawTextKey(isSent ? outcome : "PDA_MESSAGE_SENDING", 0, -20);
    // The second line appears only after a failure, below the outcome by that text's own height.
    if (isSent && !m_bArrived) screen.DrawTextKey("PDA_MESSAGE_EMPTYINBOX", 0, -35 - height);
}

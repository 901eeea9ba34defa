#include "Game/Phone/Pages/MessagesPage.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Speech.h"
#include "Game/Common/TextManager.h"
#include "Game/Common/Texts.h"
#include "Game/Phone/PhoneMode.h"
#include "Quessa/Kernel/WideText.h"

constexpr size_t Keep = 0, Throw = 1;  // the answers

CPDAMessagesPage::CPDAMessagesPage(CGameMode_PDA& phone) : CPDAPage(phone) {
    m_xAnswers.SetCount(2);
    m_xList.SetCount(GetCount());
    size_t opened = GetCount();
    if (phone.m_xMemory.m_iMessage)
        opened = phone.m_xStore.m_xInbox.Find(*std::exchange(phone.m_xMemory.m_iMessage, {}));
    if (opened < GetCount()) {
        m_xList.Choose(ToIndex(opened));
        Read();
    } else if (phone.m_xStore.m_iNew > 0 && GetCount() > 0) {
        m_eState = State::News;
    } else {
        m_eState = State::List;
        m_xList.Choose(FindUnread());
    }
}

size_t CPDAMessagesPage::GetCount() const {
    return m_xPhone.m_xStore.m_xInbox.m_iCount;
}
const CPDAMessage& CPDAMessagesPage::GetChosen() const {
    return m_xPhone.m_xStore.m_xInbox.m_axItems[ToIndex(m_xList.GetChosen())];
}

// ---- Each frame

CPDAPageId CPDAMessagesPage::Update() {
    switch (m_eState) {
        case State::News:
            return UpdateNews();
        case State::Reading:
            return UpdateReading();
        case State::Asking:
            return UpdateQuestion();
        default:
            return UpdateList();
    }
}

CPDAPageId CPDAMessagesPage::UpdateNews() {
    const bool mayGo = !m_xPhone.m_xLessons.IsUnderWay();
    m_xPhone.ShowPrompts(
        {.m_xBack = "PDA_CLOSE", .m_xAction = "PDA_READMESSAGE", .m_xAction2 = mayGo ? Name("PDA_MENU") : Name()});
    if (mayGo && IsPressed(CMenuPad::Retry)) return CPDAPageId::Home;
    if (IsPressed(CMenuPad::Accept)) {
        m_eState = State::List;
        m_bHasRung = true;
        if (m_xPhone.m_xStore.m_iNew == 1) Read();
        m_xPhone.m_xStore.ClearNewCount();
    } else if (IsPressed(CMenuPad::Back) && m_xPhone.m_xLessons.Leave()) {
        m_xPhone.Lower(false);
    }
    return CPDAPageId::Messages;
}

// Who has come only to read goes straight back to the city, unless a lesson leads on from here.
bool CPDAMessagesPage::ClosesPhone() const {
    return m_bHasRung && !m_xPhone.m_xLessons.IsUnderWay();
}

CPDAPageId CPDAMessagesPage::UpdateList() {
    const bool closes = ClosesPhone();
    m_xPhone.ShowPrompts({.m_xBack = closes ? Name("PDA_CLOSE") : Name("PDA_BACK"),
                          .m_xAction = m_xList.IsEmpty() ? Name() : Name("PDA_READMESSAGE"),
                          .m_xAction2 = closes ? Name("PDA_MENU") : Name()});
    if (closes && IsPressed(CMenuPad::Retry)) return CPDAPageId::Home;
    Move(m_xList);
    if (!m_xList.IsEmpty() && IsPressed(CMenuPad::Accept)) {
        Read();
    } else if (IsPressed(CMenuPad::Back)) {
        if (!closes) return CPDAPageId::Home;
        m_xPhone.Lower(false);
    }
    return CPDAPageId::Messages;
}

// ---- Reading

void CPDAMessagesPage::Read() {
    m_eState = State::Reading;
    m_xPhone.m_xStore.MarkRead(ToIndex(m_xList.GetChosen()));
    m_xLetter = CWriteLetter(GetChosen(), m_xPhone.GetTexts());
    m_fScroll = m_fBelow = 0;
    m_xPhone.m_xLessons.OnMessageRead(GetChosen().m_xText);
    CSay(GetChosen().m_iVoiceLine, {.m_iPriority = 3});
}

size_t CPDAMessagesPage::FindUnread() const {
    const size_t chosen = m_xList.GetChosen();
    for (size_t step = 0; step < GetCount(); ++step) {
        const size_t row = (chosen + step) % GetCount();
        if (!m_xPhone.m_xStore.m_xInbox.m_axItems[ToIndex(row)].m_bRead) return row;
    }
    return chosen;
}

bool CPDAMessagesPage::CanAnswer() const {
    CTextManager* texts = m_xPhone.GetTexts();
    return GetChosen().m_iKind == CPDAMessage::Text && texts && texts->FindLineSet(GetChosen().m_xText);
}

void CPDAMessagesPage::Close() {
    m_eState = State::List;
    m_xList.Choose(FindUnread());
}

void CPDAMessagesPage::Scroll(int lines) {
    constexpr float Line = 39;
    lines = std::min(lines, std::max(0, int(std::ceil(m_fBelow / Line))));
    if (lines == 0 || (lines < 0 && m_fScroll <= 0)) return;
    m_fScroll += float(lines) * Line;
    m_xPhone.PlayUISound(CPhoneMoves);
}

CPDAPageId CPDAMessagesPage::UpdateReading() {
    constexpr int Page = 8;
    Scroll(m_xPhone.GetPad().GetStepY());
    const bool hasOther = FindUnread() != m_xList.GetChosen();
    bool canAnswer = CanAnswer(), isWhole = m_fBelow <= 0;  // nobody throws away what she hasn't read
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK",
                          .m_xAction = canAnswer              ? "PDA_REPLY"
                                       : isWhole && !hasOther ? "PDA_DELETEMESSAGE"
                                                              : "PDA_CONTINUE",
                          .m_xAction2 = isWhole ? Name("PDA_BINMESSAGE") : Name()});
    if (IsPressed(CMenuPad::Back)) {
        Close();
    } else if (isWhole && IsPressed(CMenuPad::Retry)) {
        m_eState = State::Asking;
        m_xAnswers.Choose(Throw);
    } else if (!canAnswer && !isWhole) {
        if (m_xPhone.GetPad().IsPressed(CMenuPad::Accept)) Scroll(Page);
    } else if (IsPressed(CMenuPad::Accept)) {
        if (canAnswer) {
            m_xPhone.m_xMemory.m_xCompose = {GetChosen().m_iContact, GetChosen().m_iSlot};
            return CPDAPageId::Compose;
        }
        Close();
        if (hasOther) {
            Read();
        } else if (m_bHasRung) {  // done
            if (!ClosesPhone()) return CPDAPageId::Home;
            m_xPhone.Lower(false);
        }
    }
    return CPDAPageId::Messages;
}

// Only when she wants to throw it away.
CPDAPageId CPDAMessagesPage::UpdateQuestion() {
    m_xPhone.ShowPrompts({.m_xBack = "PDA_BACK", .m_xAction = "PDA_CONTINUE"});
    Move(m_xAnswers);
    if (IsPressed(CMenuPad::Back)) {
        m_eState = State::Reading;
    } else if (IsPressed(CMenuPad::Accept)) {
        if (m_xAnswers.GetChosen() == Throw) m_xPhone.m_xStore.RemoveInboxMessage(GetChosen().m_iSlot);
        m_xList.SetCount(GetCount());
        Close();
    }
    return CPDAPageId::Messages;
}

// ---- What is seen

void CPDAMessagesPage::Draw(CPhoneScreen& screen) {
    switch (m_eState) {
        case State::News:
            return DrawNews(screen);
        case State::Reading:
            return DrawLetter(screen);
        case State::Asking:
            return DrawQuestion(screen);
        default:
            return DrawList(screen);
    }
}

void CPDAMessagesPage::DrawNews(CPhoneScreen& screen) const {
    screen.DrawPicture("Mail_UnRead_Icon_PDA", 0, 70, 120, 120);
    int count = m_xPhone.m_xStore.m_iNew;
    CPageText blinking{.m_xColour = {0, 0, 0, CPhoneScreen::GetAlpha(true)}};
    if (count > 1) {
        std::u16string text = qkSprintfWide(u"%i %S", count, CFindText("TEXT_STATE_MULTIPLE_MESSAGE_RECEIVED"));
        screen.DrawText(text, 0, -20, blinking);
    } else {
        float height = screen.DrawText("TEXT_STATE_SINGLE_MESSAGE_RECEIVED", 0, -20, blinking);
        screen.DrawText(CGetSenderName(GetChosen()), 0, -25 - height);
    }
}

void CPDAMessagesPage::DrawLetter(CPhoneScreen& screen) {
    constexpr float Top = 170, Bottom = -229, Left = -175, Space = 10;
    screen.DrawTitle("PDA_RECEIVED");
    screen.DrawPicture("textfade", 0, (Top + Bottom) / 2, 400, Top - Bottom);
    float y = Top - 8 + m_fScroll;
    auto draw = [&](std::u16string_view text, const qColour& colour) {
        y -= screen.DrawText(text, Left, y, {.m_eAlign = qdAlignX::Left, .m_fWidth = 345, .m_xColour = colour}) + Space;
    };
    CPhoneScreen::SetWindow(Top, Bottom);
    if (!m_xLetter.m_sQuestion.empty()) {
        draw(CFindText("PDA_ORIGINAL"), {0, 0, 0, 127});
        draw(m_xLetter.m_sQuestion, {27, 25, 127, 127});
        draw(CFindText("PDA_REPLYMESSAGE"), {0, 0, 0, 127});
    }
    draw(m_xLetter.m_sText, {127, 0, 74, 127});
    CPhoneScreen::EndWindow();
    m_fBelow = Bottom - (y + Space);
    if (m_fScroll > 0) screen.DrawPicture("up_arrow_pda", 185, Top - 16, 32, 32);
    if (m_fBelow > 0) screen.DrawPicture("up_arrow_pda", 185, Bottom + 16, 32, 32, 127, CTurned);
}

void CPDAMessagesPage::DrawQuestion(CPhoneScreen& screen) const {
    screen.DrawPicture("mail_read_icon_PDA", 0, 110, 90, 90);
    screen.DrawText("PDA_ASKDELETE", 0, 30);
    m_xAnswers.Draw(screen, [&](size_t row, float y) {
        screen.DrawText(row == Keep ? "PDA_KEEPMESSAGE" : "PDA_THROWMESSAGE", 0, y);
    });
}

void CPDAMessagesPage::DrawList(CPhoneScreen& screen) const {
    screen.DrawTitle("PDA_MESSAGES");
    if (m_xList.IsEmpty()) {
        screen.DrawText("TEXT_EMPTY_MESSAGEBOX", 0, 40);
        return;
    }
    m_xList.Draw(screen, [&](size_t row, float y) {
        const CPDAMessage& message = m_xPhone.m_xStore.m_xInbox.m_axItems[ToIndex(row)];
        uint8_t alpha = CPhoneScreen::GetAlpha(row == m_xList.GetChosen());
        if (message.m_bRead) {
            bool isAnswer = message.m_iStyle != 0;
            screen.DrawPicture("message_status_PDA", -160, y - 25, 44, 44, alpha,
                               {isAnswer ? 0.5f : 0, 0, isAnswer ? 1 : 0.5f, 1});
        } else {
            screen.DrawPicture("Mail_UnRead_Icon_PDA", -160, y - 25, 44, 44, alpha);
        }
        constexpr size_t Shown = 22;
        std::u16string text = CFindText(message.m_xOriginal ? message.m_xOriginal : message.m_xText);
        text.erase(0, text.find_first_not_of(u"!,. "));  // what follows the name in the letter
        if (text.size() > Shown) text = text.substr(0, Shown) + u"...";
        CPageText line{.m_eAlign = qdAlignX::Left, .m_fWidth = 330};
        screen.DrawText(CGetSenderName(message), -130, y + 5, line);
        line.m_fScale = 1;
        screen.DrawText(text, -130, y - 24, line);
    });
}

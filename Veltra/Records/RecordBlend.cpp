#include <algorithm>
#include <functional>
#include <limits>

#include "Veltra/Records/EntityClass.h"

namespace {

// Visits what can lie between two values: floats, the parts of vectors and colours, and amounts. A plain number is a
// choice.
class NumberWalk : public CVFieldList {
public:
    explicit NumberWalk(std::function<void(float&)> visit) : m_fnVisit(std::move(visit)) {}

protected:
    void Kind(CVKind kind) override {
        m_bAmount = (kind >= CVKind::Int8 && kind <= CVKind::Int32) || kind == CVKind::Colour;
        m_bUnsigned = kind == CVKind::Hash;
    }
    void Float(float& number) override { m_fnVisit(number); }
    void Hash(uint32_t& number) override {  // names and colours in one word come here, too
        if (m_bUnsigned) Amount(number);
    }
    void Int(int32_t& number) override {
        if (m_bAmount) Amount(number);
    }
    bool Present(bool present) override { return present; }
    int32_t Count(int32_t count) override { return count; }

private:
    // A float doesn't hold every large number: who only looks at one must not change it.
    template <class Number>
    void Amount(Number& number) {
        using Limits = std::numeric_limits<Number>;
        const auto before = float(number);
        float value = before;
        m_fnVisit(value);
        if (value != before) number = Number(std::clamp<int64_t>(int64_t(value), Limits::min(), Limits::max()));
    }

    std::function<void(float&)> m_fnVisit;
    bool m_bAmount = false, m_bUnsigned = false;
};

}  // namespace

static std::vector<float> ListNumbers(const CECEntityClass& record) {
    std::vector<float> numbers;
    NumberWalk walk([&](float& number) { numbers.push_back(number); });
    const_cast<CECEntityClass&>(record).Fields(walk);  // which leaves it as it is
    return numbers;
}

void CECEntityClass::Lerp(const CECEntityClass& from, const CECEntityClass& to, float t) {
    const std::vector<float> first = ListNumbers(from), second = ListNumbers(to);
    size_t i = 0;
    NumberWalk walk([&](float& number) {
        if (i < first.size() && i < second.size()) number = (1 - t) * first[i] + t * second[i];
        ++i;
    });
    Fields(walk);
}

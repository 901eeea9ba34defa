#include "Veltra/Records/RecordBlend.h"

namespace {

class NumberReader : public CVFieldList {
public:
    explicit NumberReader(CVRecord& record) { record.Fields(*this); }

    std::vector<float> m_afNumbers;

protected:
    void Float(float& number) override { m_afNumbers.push_back(number); }
    void Amount(int32_t& amount) override { m_afNumbers.push_back(float(amount)); }
};

class NumberWriter : public CVFieldList {
public:
    explicit NumberWriter(std::vector<float> numbers) : m_afNumbers(std::move(numbers)) {}

protected:
    void Float(float& number) override { number = m_afNumbers[m_iNext++]; }
    void Amount(int32_t& amount) override { amount = int32_t(m_afNumbers[m_iNext++]); }

private:
    std::vector<float> m_afNumbers;
    size_t m_iNext = 0;
};

}  // namespace

void CVBlendRecords(CVRecord& record, CVRecord& from, CVRecord& to, float fraction) {
    std::vector<float> numbers = NumberReader(from).m_afNumbers, ends = NumberReader(to).m_afNumbers;
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = (1 - fraction) * numbers[i] + fraction * ends[i];
    NumberWriter writer(std::move(numbers));
    record.Fields(writer);
}

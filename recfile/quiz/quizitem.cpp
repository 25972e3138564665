/*
 * Turns quiz items into bytes and back. The bytes start with the number of items; each item is a
 * record of fixed size, then its texts, then its questions, which hold their answers in the same
 * way. The Store overloads write this depth first, and the Load functions must read in exactly the
 * same order, because only the counts tell where a part ends. One ByteReader is passed through all
 * Load functions, and its failure state decides what is kept.
 */
#include "recfile/quiz/quizitem.h"

#include <algorithm>
#include <cstddef>
#include <span>

#include "recfile/stored/bytesource.h"

namespace {

// Each record is followed by its texts, with their lengths repeated. Readers use these lengths.
#pragma pack(push, 1)
struct ItemRecord
{
    int64_t startMs = 0;
    uint8_t unused1[4] = {};
    int32_t kind = 0;
    int8_t answerType = 0;
    uint8_t unused2[3] = {};
    // LoadItem takes the length in front of the text itself and ignores this copy.
    int32_t nameLength = 0;
    uint8_t unused3[13] = {};
    int8_t numbering = 0;
    uint8_t unused4[2] = {};
    int32_t feedbackLength = 0;
    uint8_t unused5[8] = {};
    int32_t feedbackAfterAll = 0;
    uint8_t unused6[100] = {};
    int32_t questionCount = 0;
    uint8_t unused7[8] = {};
};

struct QuestionRecord
{
    int32_t textLength = 0;
    uint8_t unused1[4] = {};
    int8_t answerType = 0;
    int8_t numbering = 0;
    uint8_t unused2[2] = {};
    int32_t feedbackLength = 0;
    uint8_t unused3[8] = {};
    int32_t showFeedback = 0;
    uint8_t unused4[85] = {};
    // One signed byte, hence the limit of 127 answers.
    int8_t answerCount = 0;
    uint8_t unused5[14] = {};
};

struct AnswerRecord
{
    int32_t textLength = 0;
    uint8_t unused1[4] = {};
    int8_t feedbackLength = 0;
    uint8_t unused2[7] = {};
    int32_t detailLength = 0;
    uint8_t unused3[4] = {};
};
#pragma pack(pop)

// Stored files depend on these sizes and offsets. A member that is added or moved must fail here,
// or it would shift all values behind it.
static_assert(sizeof(ItemRecord) == 168 && offsetof(ItemRecord, numbering) == 37 &&
              offsetof(ItemRecord, feedbackAfterAll) == 52 && offsetof(ItemRecord, questionCount) == 156);
static_assert(sizeof(QuestionRecord) == 128 && offsetof(QuestionRecord, showFeedback) == 24 &&
              offsetof(QuestionRecord, answerCount) == 113);
static_assert(sizeof(AnswerRecord) == 24 && offsetof(AnswerRecord, detailLength) == 16);

template<class Element>
std::span<const Element> AtMost(const std::vector<Element>& list, size_t count)
{
    // The span points into the list, so the list must outlive it. With a count of 127, a list of
    // 130 answers shows its first 127.
    return {list.data(), std::min(list.size(), count)};
}

// Limits the value, because it is used as an index.
int Numbering(int stored)
{
    // There are seven texts, so the range is 0 to 6: a stored 9 becomes 6, and -2 becomes 0.
    return std::clamp(stored, 0, int(std::size(QuizNumberingTexts)) - 1);
}
int AnswerType(int stored)
{
    return std::clamp<int>(stored, SelectionAnswer, LastQuizAnswerType);
}

// These functions name every member, so that no new one is forgotten.

void Store(CString& bytes, const QuizAnswer& answer)
{
    // A binding needs one name for each member, so a member added to the struct stops the
    // compilation here until someone decides how to store it.
    [[maybe_unused]] const auto& [text, feedbackText, detail] = answer;
    // The length must fit into an int8_t. If a character takes up bytes 127 and 128, it is left
    // out as a whole and 126 bytes are stored.
    const std::string_view feedback = WholeCharacters(answer.feedback, MaxAnswerFeedbackBytes);
    bytes += BytesOf(AnswerRecord{.textLength = int32_t(answer.text.size()),
                                  .feedbackLength = int8_t(feedback.size()),
                                  .detailLength = int32_t(answer.detail.size())});
    AppendCounted(bytes, answer.text);
    // This count has one byte, unlike those of the other two texts. LoadAnswer must read it with
    // the same type.
    AppendCounted<int8_t>(bytes, feedback);
    AppendCounted(bytes, answer.detail);
}

void Store(CString& bytes, const QuizQuestion& question)
{
    [[maybe_unused]] const auto& [text, answerType, numbering, feedback, showFeedback, allAnswers] = question;
    const auto answers = AtMost(question.answers, MaxQuizAnswers);
    bytes += BytesOf(QuestionRecord{.textLength = int32_t(question.text.size()),
                                    .answerType = int8_t(question.answerType),
                                    .numbering = int8_t(question.numbering),
                                    .feedbackLength = int32_t(question.feedback.size()),
                                    .showFeedback = question.showFeedback,
                                    .answerCount = int8_t(answers.size())});
    AppendCounted(bytes, question.text);
    AppendCounted(bytes, question.feedback);
    for (const QuizAnswer& answer : answers) Store(bytes, answer);
}

void Store(CString& bytes, const QuizItem& item)
{
    [[maybe_unused]] const auto& [startMs, kind, answerType, name, numbering, feedback, feedbackAfterAll,
                                  allQuestions] = item;
    auto questions = AtMost(item.questions, MaxQuizQuestions);
    // Looks at one question only, and after the limit was applied: the texts "A", "", "" leave
    // "A", "".
    if (!questions.empty() && questions.back().text.empty())
        questions = questions.first(questions.size() - 1);
    // The number of questions is taken after both cuts, because LoadItem expects that many to
    // follow.
    bytes += BytesOf(ItemRecord{.startMs = item.startMs,
                                .kind = item.kind,
                                .answerType = int8_t(item.answerType),
                                .nameLength = int32_t(item.name.size()),
                                .numbering = int8_t(item.numbering),
                                .feedbackLength = int32_t(item.feedback.size()),
                                .feedbackAfterAll = item.feedbackAfterAll,
                                .questionCount = int32_t(questions.size())});
    AppendCounted(bytes, item.name);
    AppendCounted(bytes, item.feedback);
    for (const QuizQuestion& question : questions) Store(bytes, question);
}

QuizAnswer LoadAnswer(ByteReader& reader)
{
    // Only moves past the record, as the counts in front of the texts are enough to read them.
    reader.Get<AnswerRecord>();
    // Braces evaluate their parts from left to right, so the texts are read in the order in which
    // Store wrote them. Function arguments in parentheses would not guarantee this.
    return {reader.Counted(), reader.Counted<int8_t>(), reader.Counted()};
}

QuizQuestion LoadQuestion(ByteReader& reader)
{
    const auto record = reader.Get<QuestionRecord>();
    // Initialisers run in the order of the members. The text is therefore read before the
    // feedback, as it is stored.
    QuizQuestion question{.text = reader.Counted(),
                          .answerType = AnswerType(record.answerType),
                          .numbering = Numbering(record.numbering),
                          .feedback = reader.Counted(),
                          .showFeedback = record.showFeedback != 0};
    for (int left = reader.Count(record.answerCount, MaxQuizAnswers); left; --left)
        question.answers.push_back(LoadAnswer(reader));
    return question;
}

// Leaves out damaged questions and all after them. Returns nothing if the item itself is damaged.
std::optional<QuizItem> LoadItem(ByteReader& reader)
{
    const auto record = reader.Get<ItemRecord>();
    QuizItem item{.startMs = record.startMs,
                  .kind = record.kind,
                  .answerType = AnswerType(record.answerType),
                  .name = reader.Counted(),
                  .numbering = Numbering(record.numbering),
                  .feedback = reader.Counted(),
                  .feedbackAfterAll = record.feedbackAfterAll != 0};
    // Damage up to this point loses the item. Damage further on still returns it, with the
    // questions that were read before.
    if (reader.Failed()) return {};
    // A failure in one answer drops its whole question, even if earlier answers were intact. The
    // loop then runs on but adds nothing, since the reader stays failed.
    for (int left = reader.Count(record.questionCount, MaxQuizQuestions); left; --left)
        if (QuizQuestion question = LoadQuestion(reader); !reader.Failed())
            item.questions.push_back(std::move(question));
    return item;
}

std::vector<QuizItem> LoadItems(ByteReader& reader)
{
    std::vector<QuizItem> items;
    for (int left = reader.Count(reader.Get<int32_t>(), MaxQuizItems); left; --left)
        if (std::optional<QuizItem> item = LoadItem(reader)) items.push_back(std::move(*item));
    return items;
}

} // namespace

CString StoreQuizItems(const std::vector<QuizItem>& items)
{
    const auto stored = AtMost(items, MaxQuizItems);
    // The count comes after the limit, so it matches the items that follow. An empty list gives
    // just a zero, which loads as an empty list and not as damage.
    CString bytes(BytesOf(int32_t(stored.size())));
    for (const QuizItem& item : stored) Store(bytes, item);
    return bytes;
}

std::optional<std::vector<QuizItem>> LoadQuizItems(std::string_view bytes)
{
    const MemorySource source(bytes);
    ByteReader reader(source);
    std::vector<QuizItem> items = LoadItems(reader);
    // After damage, LoadItems returns a shortened list that looks like a complete one. Only the
    // reader knows the difference.
    if (reader.Failed()) return {};
    return items;
}

std::vector<QuizItem> SalvageQuizItems(std::string_view bytes)
{
    const MemorySource source(bytes);
    ByteReader reader(source);
    return LoadItems(reader);
}

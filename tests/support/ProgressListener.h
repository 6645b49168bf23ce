/*
 * Builds the chain of progress objects an operation reports through, records the percentages in
 * the receiver at its end, and answers requests to cancel from the latest one.
 */
#pragma once

#include "misc/progress/kxUpdateHandlerExecutant.h"

#include <limits>
#include <vector>

/// Gives an operation a handler, notes the percentages that arrive there, and cancels once one has reached a limit.
class ProgressListener
{
public:
    explicit ProgressListener(double cancelFrom = std::numeric_limits<double>::infinity())
    {
        m_receiver->cancelFrom = cancelFrom;
    }

    const misc::kxAutoPointer<interact::kxUpdateHandlerExecutant>& GetHandler() const { return m_handler; }
    const std::vector<double>& GetPercentages() const { return m_receiver->percentages; }

private:
    struct Receiver : interact::kxUpdateHandlerInterface
    {
        void OnOperation(const interact::OperationMessage&, bool) override {}
        void OnProgress(double percent) override
        {
            percentages.push_back(percent);
            latest = percent;
        }
        // Looks at the latest percentage, not the highest. With a limit of 50, 49.9 goes on and 50
        // cancels; infinity lets finite percentages pass, and 0 cancels before the first report.
        bool IsCancel() override { return latest >= cancelFrom; }

        std::vector<double> percentages;
        std::atomic<double> latest = 0.0;
        double cancelFrom = 0.0;
    };

    // The order of declaration matters: each of the three members that follow is built from the
    // one before it.
    misc::kxAutoPointer<Receiver> m_receiver{new Receiver};
    misc::kxAutoPointer<interact::kxUpdateHandlerOperationTree> m_tree{
        new interact::kxUpdateHandlerOperationTree(m_receiver)};
    interact::kxUpdateHandlerManager m_manager{m_tree};
    misc::kxAutoPointer<interact::kxUpdateHandlerExecutant> m_handler =
        m_manager.GetRootExecutant().CreateChild(L"test", 0, 0.0, 1.0);
};

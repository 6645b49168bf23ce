/*
 * Stands between a replay and its checker: calls are handed on unchanged through the short-lived
 * Call that Pass returns. When the checker throws, the exception goes on to the caller, and the
 * destructor of Call notes the refusal on the way. Counting and noting are all that is added, and
 * SetCollisionChecker has to come before any call that is passed on.
 */
#pragma once

#include "kxOrvexCollisionChecker/session/Callback.h"

#include <exception>
#include <utility>

/// Passes the calls of a replay on to its checker, counts the checks, and knows which calls the checker refuses.
class PassingCallback : public session::Callback
{
public:
    template <class T>
    using Pointer = misc::kxAutoPointer<T>;
    using Point = Checker::Point;
    using Thresholds = std::set<double>;

    // Counts the calls of CheckCollision, not the collisions found.
    int GetCheckCount() const { return m_checks; }
    int GetMotionCount() const { return m_motions; }
    /// Whether the last call was refused, unless that was asked before.
    bool TakeRefusal() { return std::exchange(m_isRefused, false); }

    // Handled here and not passed on, so it leaves the refusal flag as it was.
    void SetCollisionChecker(Pointer<Checker> checker) override { m_checker = checker; }

    bool CheckCollision(bool atRest) override
    {
        // Raised before the call is passed on, so a check that the checker refuses is counted too.
        ++m_checks;
        // The temporary from Pass lives to the end of the full expression, so it is destroyed
        // after the checker has returned or thrown.
        return Pass()->CheckCollision(atRest);
    }
    bool SimulateMotion(const Checker::Motion& motion, const Checker::SimulationTraits& traits, int& lastStep) override
    {
        ++m_motions;
        return Pass()->SimulateMotion(motion, traits, lastStep);
    }
    // A query that adds to neither count, though a refusal of it is noted like that of other
    // calls.
    Checker::SpatialInformation GetSpatialInformation(const Id& a, const Id& b) override
    {
        return Pass()->GetSpatialInformation(a, b);
    }

    void AddObject(const Id& id, const Pointer<cadcam::kx3dShape<double>>& shape) override
    {
        Pass()->AddObject(id, shape);
    }
    void AddObject(const Id& id, const Pointer<cadcam::kxTMesh<float>>& mesh) override { Pass()->AddObject(id, mesh); }
    // The shorter forms are passed on as they are, with no depths or partByPart filled in, so what
    // a missing argument means stays with the checker.
    void AddObject(const Id& id, const Tool& tool, const double& tolerance) override
    {
        Pass()->AddObject(id, tool, tolerance);
    }
    void AddObject(const Id& id, const Tool& tool, const double& tolerance, const Thresholds& depths) override
    {
        Pass()->AddObject(id, tool, tolerance, depths);
    }
    void AddObject(const Id& id, const Tool& tool, const double& tolerance, const Thresholds& depths,
                   bool partByPart) override
    {
        Pass()->AddObject(id, tool, tolerance, depths, partByPart);
    }
    void RemoveObject(const Id& id) override { Pass()->RemoveObject(id); }
    void EnableObject(const Id& id, bool enable) override { Pass()->EnableObject(id, enable); }
    // The two counts are not cleared, so they run on over resets of the checker.
    void Reset() override { Pass()->Reset(); }

    void AddCollisionPair(const Id& a, const Id& b) override { Pass()->AddCollisionPair(a, b); }
    void AddCollisionPair(const Id& a, const Id& b, double distance) override
    {
        Pass()->AddCollisionPair(a, b, distance);
    }
    void AddCollisionPair(const Id& a, const Id& b, const std::vector<double>& distances) override
    {
        Pass()->AddCollisionPair(a, b, distances);
    }
    void AddCollisionPair(const Id& a, const Id& b, const std::vector<Point>& distances) override
    {
        Pass()->AddCollisionPair(a, b, distances);
    }
    void EnableCollisionPair(const Id& a, const Id& b, bool enable) override
    {
        Pass()->EnableCollisionPair(a, b, enable);
    }
    void RemoveCollisionPair(const Id& a, const Id& b) override { Pass()->RemoveCollisionPair(a, b); }
    void RemoveCollisionPairsInvolvingGivenObject(const Id& id) override
    {
        Pass()->RemoveCollisionPairsInvolvingGivenObject(id);
    }
    void SetSafetyDistances(const Id& a, const Id& b, const std::vector<double>& distances) override
    {
        Pass()->SetSafetyDistances(a, b, distances);
    }
    void SetSafetyDistances(const Id& a, const Id& b, const std::vector<Point>& distances) override
    {
        Pass()->SetSafetyDistances(a, b, distances);
    }
    void SetToolPartSafetyDistances(const Pointer<Checker::ToolPartSafetyDistances>& distances) override
    {
        Pass()->SetToolPartSafetyDistances(distances);
    }
    void SetIgnoreObjectParts(const Id& a, const Id& b, unsigned int partsOfA, unsigned int partsOfB) override
    {
        Pass()->SetIgnoreObjectParts(a, b, partsOfA, partsOfB);
    }

    // One matrix or two go on as given; no start is made up for the shorter form.
    void ObjectChanged(const Id& id, const Checker::Matrix& matrix) override { Pass()->ObjectChanged(id, matrix); }
    void ObjectChanged(const Id& id, const Checker::Matrix& start, const Checker::Matrix& matrix) override
    {
        Pass()->ObjectChanged(id, start, matrix);
    }

    // Settings take the same way through Pass, so one that the checker throws on shows up in
    // TakeRefusal as well.
    void ThreadSafeNotification(bool enable) override { Pass()->ThreadSafeNotification(enable); }
    void RunCheckOnSeparateThread(bool enable) override { Pass()->RunCheckOnSeparateThread(enable); }
    void SetMaxNumberOfParallelChecks(int count) override { Pass()->SetMaxNumberOfParallelChecks(count); }
    void SetDynamicCollisionEnabled(bool enable) override { Pass()->SetDynamicCollisionEnabled(enable); }
    void SetCollisionDetectionTolerance(const double& tolerance, const Thresholds& depths) override
    {
        Pass()->SetCollisionDetectionTolerance(tolerance, depths);
    }

private:
    /// Lasts as long as the call that is made through it.
    struct Call
    {
        // While a throw from the checker unwinds, the count is above 0 and the flag becomes true;
        // after a normal return it becomes false. An untaken refusal is therefore overwritten by
        // the next successful call. The count covers all exceptions in flight, so calls must not
        // be made from a destructor during other unwinding.
        ~Call() { isRefused = std::uncaught_exceptions() > 0; }
        Checker* operator->() const { return &checker; }

        Checker& checker;
        // A reference into the callback, so that the result outlasts the Call.
        bool& isRefused;
    };
    // The Call is built directly in the caller's expression without a copy, so its destructor runs
    // once per passed call. The checker pointer is dereferenced unchecked and must have been set.
    Call Pass() { return {*m_checker, m_isRefused}; }

    Pointer<Checker> m_checker;
    int m_checks = 0;
    int m_motions = 0;
    // Describes the last passed call until TakeRefusal reads and clears it: after a refusal the
    // first question gives true, the second false.
    bool m_isRefused = false;
};

namespace Vantrel.Core;

// The result of module damage is evaluated a frame after the hit, when all of it is known. Hits wait in a queue, since a task for each
// hit would allocate memory.
public sealed partial class BulletManager
{
    private readonly Queue<HitOutcome> _pendingHits = [];

    internal HitOutcome BeginHit(HitContext hit)
    {
        HitOutcome outcome = RecycleClassManager.Get<HitOutcome>();
        (outcome.Frame, outcome.Modules.Hit) = (GameTime.Frame, hit);
        _pendingHits.Enqueue(outcome);
        return outcome;
    }

    private void ProcessPendingHits()
    {
        while (_pendingHits.TryPeek(out HitOutcome? outcome) && outcome.Frame < GameTime.Frame)
        {
            _pendingHits.Dequeue();
            try
            {
                outcome.Modules.Hit!.BulletData.FinishModuleDamage(outcome);
            }
            catch (Exception e)
            {
                GameLog.Error(LogModule.Battle, $"Judging a hit failed: {e}");
            }

            RecycleClassManager.Return(outcome);
        }
    }
}

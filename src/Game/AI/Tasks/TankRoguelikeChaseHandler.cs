/*
 * Enter draws a random offset, and Update drives to the target's current position plus that
 * offset. A new path is requested only when this goal has shifted enough, whereas stopping and
 * facing go by the target itself. Without a target, Update changes nothing.
 */
namespace Vantrel.Core;

/// <summary>Drives after one target, each bot to its own position nearby, and stops with its front towards the target.</summary>
public sealed class TankRoguelikeChaseHandler : AbstractTankTaskHandler
{
    /// <summary>In metres.</summary>
    private const float RepathThreshold = 10, StopDistance = 15, SpreadRadius = 20;

    private Vector3 _fixedOffset;
    private Vector3? _goal;

    private RoguelikeChaseTask? Task => (RoguelikeChaseTask?)botTask;
    private Transform? Quarry => Task?.TargetTransform is { Object.IsGone: false } target ? target : null;

    public override Type GetHandlerTaskType() => typeof(RoguelikeChaseTask);

    public override float GetTaskWeight() => Quarry is null ? 0 : Task!.Weight;

    public override void Enter()
    {
        base.Enter();
        PathFollower.isStopped = false;
        // Forces a new path on the first Update with a target.
        _goal = null;
        (float sin, float cos) = MathF.SinCos(Rand.Game.Range(0, MathF.Tau));
        // The square root spreads positions evenly over the disc: a draw of 0.25 gives 10 m, not
        // 5.
        _fixedOffset = new Vector3(cos, 0, sin) * (MathF.Sqrt(Rand.Game.Value()) * SpreadRadius);
    }

    public override void Update(float deltaTime)
    {
        if (Quarry is not { Position: var quarry })
            return;

        Vector3 goal = quarry + _fixedOffset;
        if (_goal is not { } known || Vector3.Distance(goal, known) > RepathThreshold)
            PathFollower.SetDestination((_goal = goal).Value);

        // Offsets reach up to 20 m, so a bot may stop before it gets to its goal.
        PathFollower.isStopped = Vector3.Distance(Tank.GetPosition(), quarry) < StopDistance;
        PathFollower.intent = new MovementIntent(quarry);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _fixedOffset = default;
        _goal = null;
    }
}

/*
 * Stops the path follower on entry and releases it on exit; nothing happens in between.
 */
namespace Vantrel.Core;

/// <summary>Keeps the vehicle where it is.</summary>
public sealed class TankNonMoveHandler : AbstractTankTaskHandler
{
    public override Type GetHandlerTaskType() => typeof(NonMoveTask);

    /// <summary>
    /// Outweighs zones (at most 0.7) but not a near fight (1.5).
    /// </summary>
    public override float GetTaskWeight() => 1;

    public override void Enter()
    {
        base.Enter();
        PathFollower.isStopped = true;
    }

    public override void Update(float deltaTime) { }

    public override void Exit() => PathFollower.isStopped = false;
}

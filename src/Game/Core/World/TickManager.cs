/*
 * Relays the engine's frame, late-frame and physics callbacks to three events that carry no
 * argument, so a subscriber must get the step length elsewhere.
 */
namespace Vantrel.Core;

/// <summary>Ticks for code outside the entity world.</summary>
public sealed class TickManager : IManager<TickManager>
{
    public StableEvent Tick { get; } = new();
    public StableEvent LateTick { get; } = new();
    public StableEvent FixedTick { get; } = new();

    protected override void OnFrame(float dt) => Tick.Invoke();
    protected override void OnLateFrame(float dt) => LateTick.Invoke();
    protected override void OnPhysicsStep(float step) => FixedTick.Invoke();
}

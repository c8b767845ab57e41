namespace Vantrel.Core;

/// <summary>On something that hangs between buildings, as wires do between poles. It goes with the first of them that falls.</summary>
public sealed class HeldByBuildings : SceneComponent
{
    public Building[] holders = [];

    protected override void OnCreated()
    {
        foreach (Building holder in holders)
            holder.StandingChanged += () => Object.Active = !Array.Exists(holders, static one => one.isDestroyed);
    }
}

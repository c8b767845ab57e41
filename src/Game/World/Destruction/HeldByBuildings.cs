namespace Vantrel.Core;

/// <summary>An object that hangs between buildings, such as wires between poles. It is hidden while one of them is down.</summary>
public sealed class HeldByBuildings : SceneComponent
{
    public Building[] holders = [];

    protected override void OnCreated()
    {
        foreach (Building holder in holders)
            holder.StandingChanged += () => Object.Active = !Array.Exists(holders, static one => one.isDestroyed);
    }
}

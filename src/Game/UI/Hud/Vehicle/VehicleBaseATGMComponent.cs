using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>
/// Marker over each of the player's guided missiles: at a distance, the missile itself is too small to be seen and steered.
/// </summary>
public sealed class VehicleBaseATGMComponent : VehicleBaseComponent, ILateUpdatable
{
    /// <summary>Missiles and their markers. Missiles are pooled: only the ID tells whether an object is still the same missile.</summary>
    private readonly List<(RocketBulletComponent Missile, long Uid, Control Mark)> _marks = [];

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<ATGMEvent>(HandleATGMEvent);

        // Add markers for missiles that are already in flight when the HUD opens.
        foreach (RocketBulletComponent missile in BulletManager.Instance.GetBulletComponents().OfType<RocketBulletComponent>())
        {
            if (missile.FireOwner?.baseInitSystem == Vehicle)
                AddMarker(missile);
        }
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        while (_marks.Count > 0)
            Remove(0);
    }

    public void LateUpdate(float dt)
    {
        for (int i = _marks.Count - 1; i >= 0; i--)
        {
            (RocketBulletComponent missile, long uid, Control mark) = _marks[i];
            if (missile.IsFlying(uid))
                PlaceMarkerAt(mark, missile.SmoothedPosition);
            else
                Remove(i);
        }
    }

    private void HandleATGMEvent(ATGMEvent launch)
    {
        if (launch is { state: true, isLocalPlayer: true, component: { } missile })
            AddMarker(missile);
    }

    /// <summary>
    /// Adds a marker for a guided missile, if the player wants markers. Unguided rockets get none, as a salvo's markers would cover the
    /// target.
    /// </summary>
    private void AddMarker(RocketBulletComponent missile)
    {
        if (missile.RocketData?.GetMaxRotateDegree() > 0 && CommonDataManager.Instance.GetMiscSetting().isATGMIcon.ToBool())
            _marks.Add((missile, missile.BulletUid, view.atgmIcon.CloneInto((Panel)view.atgmIcon.Parent!)));
    }

    private void Remove(int index)
    {
        ((Panel)view.atgmIcon.Parent!).Children.Remove(_marks[index].Mark);
        _marks.RemoveAt(index);
    }
}

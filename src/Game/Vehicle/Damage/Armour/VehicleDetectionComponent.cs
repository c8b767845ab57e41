using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

public struct VehicleDetectionComponentConfig
{
    public BaseInitSystem? vehicle;

    /// <summary>The main box around the unit.</summary>
    public Collider? collider;
}

/// <summary>
/// Broad phase of hits on a unit: a box for searches. A hit on the box enables the
/// plates and modules inside for some seconds; the rest of the time they may be disabled.
/// </summary>
public sealed class VehicleDetectionComponent : GameComponent<VehicleDetectionComponentConfig>, IQuarterTickable
{
    /// <summary>Ticks for which shells and blasts keep the plates and modules enabled.</summary>
    public const int ShotTicks = 360;

    /// <summary>Callers give durations in ticks. This is the number of ticks in a second.</summary>
    private const float TicksPerSecond = 60;

    private static readonly Dictionary<Collider, VehicleDetectionComponent> ByBox = [];
    private static readonly List<VehicleDetectionComponent> All = [];

    private readonly ClaimSet _holds = new();
    private bool _isOn;
    private float _time;

    /// <summary>The components of all units. Do not modify.</summary>
    public static List<VehicleDetectionComponent> Components => All;

    public BaseInitSystem? vehicle => Config.vehicle;

    /// <summary>Whether a collider is a box of a unit.</summary>
    public static bool TryGet(Collider? collider, [NotNullWhen(true)] out VehicleDetectionComponent? component)
    {
        component = null;
        return collider is not null && ByBox.TryGetValue(collider, out component);
    }

    public static void Toggle(BaseInitSystem? vehicle, bool enable, int ticks) => vehicle?.Entity?.Get<VehicleDetectionComponent>()?.ToggleHitBox(enable, ticks);

    public static void RemoveBox(Collider? box)
    {
        if (box is not null)
            ByBox.Remove(box);
    }

    /// <summary>Adds a box that counts as the unit in searches, such as that of a shield.</summary>
    public void AddBox(Collider? box)
    {
        if (box is not null)
            ByBox[box] = this;
    }

    /// <summary>Enables the plates and modules inside for at least this many ticks, or disables them.</summary>
    public void ToggleHitBox(bool enable, int ticks)
    {
        if (vehicle is null)
            return;

        _isOn = enable;
        vehicle.ToggleHitBox(enable);
        if (enable)
            _time = Math.Max(_time, ticks / TicksPerSecond);
    }

    /// <summary>Keeps plates and modules enabled until the owner removes the hold.</summary>
    public void AddHold(object owner)
    {
        if (!_holds.Add(owner) || vehicle is null)
            return;

        _isOn = true;
        vehicle.ToggleHitBox(true);
    }

    public void RemoveHold(object owner)
    {
        if (_holds.Remove(owner) && !_holds.isHeld.Get() && _time <= 0)
            Sleep();
    }

    /// <summary>The main point at which bots aim.</summary>
    public Vector3 GetPosition() => vehicle?.GetBotPoint()?.Position ?? Vector3.Zero;

    /// <summary>The nearest point on the unit's boxes; inside a box, the point itself.</summary>
    public Vector3 GetNearest(Vector3 point) =>
        ByBox.Where(box => box.Value == this).Select(box => box.Key.ClosestPoint(point)).DefaultIfEmpty(point).MinBy(near => Vector3.DistanceSquared(near, point));

    public void QuarterTick(float interval)
    {
        if (!_isOn || _holds.isHeld.Get())
            return;

        _time -= interval;
        if (_time <= 0)
            Sleep();
    }

    public override void OnActivate()
    {
        base.OnActivate();
        All.Add(this);
        AddBox(Config.collider);
    }

    public override void OnDeactivate()
    {
        base.OnDeactivate();
        All.Remove(this);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isOn = false;
        _time = 0;
        _holds.Clear();

        // Forget the boxes here, not on deactivation: a unit that is removed during its assembly has boxes, but was never active.
        foreach ((Collider box, VehicleDetectionComponent owner) in ByBox)
        {
            if (owner == this)
                ByBox.Remove(box);
        }
    }

    private void Sleep()
    {
        vehicle?.ToggleHitBox(false);
        _isOn = false;
    }
}

namespace Vantrel.Core;

/// <summary>A zone that affects units that stay in its trigger long enough: a depot, a workshop, a mire.</summary>
public sealed class PointFunctions : SceneComponent, ITriggerHooks, ISceneItemUI
{
    /// <summary>In seconds: how long a unit waits to be served, and how long entering has no effect afterwards.</summary>
    public const float SupplyTime = 15, CoolDownTime = 30;

    private const int QuarterTicksPerSupplyStep = 4;
    private const float IconHeight = 15;

    /// <summary>Number of colliders inside for each unit, which enters with the first and leaves with the last.</summary>
    private readonly Dictionary<BaseInitSystem, int> _collidersInside = [];

    /// <summary>Arrival times of the units that wait, and the times at which units were last served.</summary>
    private readonly Dictionary<BaseInitSystem, float> _supplyCaches = [], _supplyCoolDowns = [];
    private int _quarterTicks;

    public enum Function { SupplyAmmo = 0, RepairTank = 1, CaptureArea = 2, Water = 3 }

    [Stored] public Function PointFunction { get; set; }
    [Stored] public string PointName { get; set; } = "";

    /// <summary>The marking on the ground.</summary>
    [Stored] public MeshRenderer? CircleRender { get; set; }

    public Texture? icon => PointFunction switch
    {
        Function.SupplyAmmo => GameRoot.GlobalCoreConfig.builtInIconConfig.sceneSupplyIcon,
        Function.RepairTank => GameRoot.GlobalCoreConfig.builtInIconConfig.sceneRepairIcon,
        _ => null
    };

    public Vector3 iconPosition => Transform.Position + Vector3.UnitY * IconHeight;
    public bool isAlwaysOnScreen => false;

    public void OnTriggerEnter(Collider other)
    {
        if (UnitOf(other) is not { } unit)
            return;

        int inside = _collidersInside[unit] = _collidersInside.GetValueOrDefault(unit) + 1;
        if (inside == 1 && !_supplyCoolDowns.ContainsKey(unit))
            _supplyCaches[unit] = GameTime.Now;
    }

    public void OnTriggerExit(Collider other)
    {
        if (UnitOf(other) is not { } unit || !_collidersInside.ContainsKey(unit) || --_collidersInside[unit] > 0)
            return;

        _collidersInside.Remove(unit);
        if (_supplyCaches.Remove(unit))
            Tell(unit, SupplyState.Exit, 0);
    }

    protected override void OnEnabled()
    {
        if (icon is not null)
            SceneItemUISystem.Instance.RegisterComponent(this);
        QuarterTickManager.Instance.OnTickEvent.AddListener(OnQuarterTick);
    }

    protected override void OnDisabled()
    {
        if (SceneItemUISystem.IsValid)
            SceneItemUISystem.Instance.UnRegisterComponent(this);
        if (QuarterTickManager.IsValid)
            QuarterTickManager.Instance.OnTickEvent.RemoveListener(OnQuarterTick);
    }

    private static BaseInitSystem? UnitOf(Collider collider) => collider.Transform.Root.Object.Get<BaseInitSystem>();

    private void OnQuarterTick(float interval)
    {
        if (++_quarterTicks % QuarterTicksPerSupplyStep != 0)
            return;

        // A unit that is removed inside never triggers an exit event.
        foreach (BaseInitSystem unit in _collidersInside.Keys)
        {
            if (!unit.IsDestroyed)
                continue;

            _collidersInside.Remove(unit);
            _supplyCaches.Remove(unit);
        }

        foreach ((BaseInitSystem unit, float cameAt) in _supplyCaches)
            Serve(unit, secondsLeft: MathF.Floor(cameAt + SupplyTime - GameTime.Now));

        foreach ((BaseInitSystem unit, float servedAt) in _supplyCoolDowns)
        {
            if (GameTime.Now - servedAt > CoolDownTime)
                _supplyCoolDowns.Remove(unit);
        }
    }

    private void Serve(BaseInitSystem unit, float secondsLeft)
    {
        if (secondsLeft < 1)
        {
            _supplyCaches.Remove(unit);
            _supplyCoolDowns[unit] = GameTime.Now;
        }

        Tell(unit, secondsLeft < 1 ? SupplyState.Complete : SupplyState.Preparing, secondsLeft);
    }

    private void Tell(BaseInitSystem unit, SupplyState state, float seconds)
    {
        if (unit.basePawn is not ISupplyable pawn)
            return;

        if (PointFunction == Function.SupplyAmmo)
            pawn.SupplyAmmunition(state, seconds);
        else if (PointFunction == Function.RepairTank)
            pawn.SupplyHP(state, seconds);
        else if (PointFunction == Function.Water)
            pawn.WaterDrown(state, seconds);
    }
}

/// <summary>The unit in a <see cref="CaptureEvent"/>. No unit of the game implements it.</summary>
[LuaApi]
public interface ICaptor
{
    TeamManager.Team GetOwnerTeam();
}

/// <summary>Reports that a unit has entered or left a point of the map. The game itself never raises this event.</summary>
[LuaApi]
public sealed class CaptureEvent : IVtrEvent
{
    public bool IsEnter;
    public ICaptor? Captor;
    public PointFunctions? Point;
}

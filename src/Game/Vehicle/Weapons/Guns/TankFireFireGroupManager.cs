namespace Vantrel.Core;

/// <summary>Lets the guns of a group fire in turn.</summary>
public sealed class TankFireFireGroupManager
{
    private readonly Dictionary<int, Group> _groups = [];

    /// <summary>To be called whenever the vehicle has gained or lost a gun.</summary>
    public void Refresh(IEnumerable<TankFire> guns)
    {
        _groups.Clear();
        foreach (IGrouping<int, TankFire> group in guns.Where(IsInGroup).GroupBy(static gun => gun.tankFireParam!.fireGroupParm.groupID))
        {
            _groups.Add(group.Key, new Group
            {
                Guns = [.. group.OrderBy(static gun => gun.tankFireParam!.fireGroupParm.priority)],
                HasOwnButton = group.Any(static gun => gun.tankFireParam!.isEnableSeparateFireButton)
            });
        }
    }

    /// <summary>Who fires when the trigger of this gun is pulled: another one of its group, if it has one.</summary>
    public TankFire? GunOnTurn(TankFire tankFire) => IsInGroup(tankFire) ? GroupOf(tankFire)?.GunOnTurn : tankFire;

    /// <summary>Whether the gun has its turn. If so, the next one has it from now on.</summary>
    public bool TryFire(TankFire tankFire)
    {
        if (!IsInGroup(tankFire))
            return true;
        if (TurnOf(tankFire) is not { } group || GameTime.Now - group.LastShot <= tankFire.tankFireParam!.fireGroupParm.fireMinDelay)
            return false;

        group.PassOn();
        return true;
    }

    /// <summary>A gun that has no shells or cannot fire must not hold up the others.</summary>
    public void TryBulletOut(TankFire tankFire)
    {
        if (IsInGroup(tankFire))
            TurnOf(tankFire)?.PassOn();
    }

    public bool IsGroupSeparateButton(int groupID) => _groups.TryGetValue(groupID, out Group? group) && group.HasOwnButton;

    private static bool IsInGroup(TankFire gun) => gun.tankFireParam is { isEnableFireGroup: true };

    private Group? GroupOf(TankFire gun) => _groups.GetValueOrDefault(gun.tankFireParam!.fireGroupParm.groupID);

    /// <summary>The gun's group, if it is its turn.</summary>
    private Group? TurnOf(TankFire gun) => GroupOf(gun) is { } group && group.GunOnTurn == gun ? group : null;

    private sealed class Group
    {
        private int _turn;

        public required TankFire[] Guns { get; init; }
        public required bool HasOwnButton { get; init; }
        public TankFire GunOnTurn => Guns[_turn];
        public float LastShot { get; private set; } = float.NegativeInfinity;

        public void PassOn()
        {
            LastShot = GameTime.Now;
            _turn = (_turn + 1) % Guns.Length;
        }
    }
}

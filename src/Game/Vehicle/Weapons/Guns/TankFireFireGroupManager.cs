namespace Vantrel.Core;

/// <summary>Lets the guns of a group fire in turn.</summary>
public sealed class TankFireFireGroupManager
{
    private readonly Dictionary<int, Group> _groups = [];

    /// <summary>Assigns the guns to their groups. Call whenever the vehicle has gained or lost a gun.</summary>
    public void Refresh(IEnumerable<TankFire> guns)
    {
        _groups.Clear();
        foreach (IGrouping<int, TankFire> group in guns.Where(static gun => gun.tankFireParam is { isEnableFireGroup: true }).GroupBy(static gun => gun.tankFireParam!.fireGroupParm.groupID))
        {
            _groups.Add(group.Key, new Group
            {
                Guns = [.. group.OrderBy(static gun => gun.tankFireParam!.fireGroupParm.priority)],
                HasOwnButton = group.Any(static gun => gun.tankFireParam!.isEnableSeparateFireButton)
            });
        }
    }

    /// <summary>The gun that fires when this one is triggered: the next of its group, if it has one.</summary>
    public TankFire GunOnTurn(TankFire tankFire) => GroupOf(tankFire)?.GunOnTurn ?? tankFire;

    /// <summary>All guns of the given gun's group, in the order in which they fire.</summary>
    public IReadOnlyList<TankFire> GunsOf(TankFire tankFire) => GroupOf(tankFire)?.Guns ?? [tankFire];

    /// <summary>Whether the gun may fire now, as those of a group take turns. If so, the turn passes on to the next one.</summary>
    public bool TryFire(TankFire tankFire)
    {
        if (GroupOf(tankFire) is not { } group)
            return true;
        if (group.GunOnTurn != tankFire || group.SinceLastShot <= DelayBefore(tankFire))
            return false;

        group.PassOn(tankFire);
        return true;
    }

    public bool IsGroupSeparateButton(int groupID) => _groups.TryGetValue(groupID, out Group? group) && group.HasOwnButton;

    private static float DelayBefore(TankFire gun) => gun.tankFireParam!.fireGroupParm.fireMinDelay;

    private Group? GroupOf(TankFire gun) =>
        gun.tankFireParam is { isEnableFireGroup: true } data ? _groups.GetValueOrDefault(data.fireGroupParm.groupID) : null;

    private sealed class Group
    {
        private int _next;
        private double _lastShot = double.NegativeInfinity;

        public required TankFire[] Guns { get; init; }
        public required bool HasOwnButton { get; init; }
        public float SinceLastShot => (float)(GameTime.Exact - _lastShot);

        /// <summary>The next gun in turn that has shells and is not blocked; null if there is none.</summary>
        public TankFire? GunOnTurn
        {
            get
            {
                for (int i = 0; i < Guns.Length; i++)
                {
                    if (Guns[(_next + i) % Guns.Length] is { CanTakeTurn: true } gun)
                        return gun;
                }

                return null;
            }
        }

        public void PassOn(TankFire fired)
        {
            _lastShot = GameTime.Exact - BaseReloadPlugin.GetExcessTime(SinceLastShot, DelayBefore(fired));
            _next = (Array.IndexOf(Guns, fired) + 1) % Guns.Length;
        }
    }
}

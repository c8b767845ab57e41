/*
 * Gives each bot of a squad an offset from the leader and writes it to that bot's commander order.
 * SetMembers starts a squad and ApplyFormationToFollowTasks then names the leader; that order
 * matters, because SetMembers clears the follow target. Each quarter tick drops destroyed members,
 * takes over the leader's pose, at intervals picks a formation to suit the room ahead, and checks
 * whether the bots have arrived. A change of formation goes through Reform, which recomputes the
 * slots and hands them out again.
 */
namespace Vantrel.Core;

/// <summary>
/// SetMembers leads to Forming, a late joiner or another formation type to Reforming; a quarter
/// tick turns either into Formed. While Disbanded, the tick does nothing.
/// </summary>
public enum EFormationState { Disbanded = 0, Forming = 1, Formed = 2, Reforming = 3 }

/// <summary>Keeps the bots that follow the player in formation: usually abreast in the open, in file where it gets narrow.</summary>
public sealed class GroundSquadManager : IManager<GroundSquadManager>
{
    /// <summary>Seconds between two measurements of the room ahead.</summary>
    private const float TerrainCheckInterval = 2;
    /// <summary>Minimum distance between the centres of two tanks, and between their sides. In metres.</summary>
    private const float DefaultSpacing = 10, Gap = 4;
    /// <summary>The squad counts as formed when this fraction of its members is within this many metres of their slots.</summary>
    private const float ConvergenceShare = 0.8f, ConvergenceRadius = 15;

    private readonly List<BaseInitSystem> _members = [];
    /// <summary>
    /// Parallel to the member list: slot i belongs to member i, so the order of joining decides who
    /// stands nearest the leader.
    /// </summary>
    private Vector3[] _offsets = [];
    private Transform? _followTarget;
    private Vector3 _anchorPosition;
    private Vector3 _moveDirection = Vector3.UnitZ;
    private float _lastTerrainCheckTime;

    /// <summary>The wanted formation. <see cref="ResolvedFormationType"/> is the present one.</summary>
    public PropValue<EFormationType> FormationType { get; } = new(EFormationType.Auto);
    public PropValue<EFormationType> ResolvedFormationType { get; } = new(EFormationType.Line);
    public PropValue<EFormationState> State { get; } = new(EFormationState.Disbanded);
    public int MemberCount => _members.Count;

    /// <summary>
    /// The largest member sets the spacing for all: a radius of 2 m gives 8, raised to 10; a radius
    /// of 4 m gives 12. DefaultIfEmpty yields 0 for an empty squad, where Max would throw.
    /// </summary>
    private float Spacing => MathF.Max(2 * _members.Select(RadiusOf).DefaultIfEmpty().Max() + Gap, DefaultSpacing);

    /// <summary>Sets the squad's members; one alone forms no squad. They get their slots by <see cref="ApplyFormationToFollowTasks"/>.</summary>
    public void SetMembers(IEnumerable<BaseInitSystem> vehicles)
    {
        Dismiss();
        _members.AddRange(vehicles);
        RecalculateSlots();
        State.Set(_members.Count > 1 ? EFormationState.Forming : EFormationState.Disbanded);
    }

    public void ApplyFormationToFollowTasks(Transform? followTransform)
    {
        SetFollowTarget(followTransform);
        PushFormationOffsetsToTasks();
    }

    public void AddMember(BaseInitSystem vehicle)
    {
        if (_members.Contains(vehicle))
            return;

        _members.Add(vehicle);
        // A first member alone gets no slot; the second one starts the formation for both.
        if (_members.Count > 1)
            Reform();
    }

    public void RemoveMember(BaseInitSystem vehicle)
    {
        if (!_members.Remove(vehicle))
            return;

        TakeSlotFrom(vehicle);
        RecalculateSlots();
        if (_members.Count < 2)
            State.Set(EFormationState.Disbanded);
    }

    /// <summary>Dissolves the formation. Members that still follow the leader do so without slots.</summary>
    public void Disband()
    {
        Dismiss();
        (_anchorPosition, _moveDirection, _lastTerrainCheckTime) = (Vector3.Zero, Vector3.UnitZ, 0);
        State.Set(EFormationState.Disbanded);
        FormationType.Set(EFormationType.Auto);
        ResolvedFormationType.Set(EFormationType.Line);
    }

    public void SetFollowTarget(Transform? target) => _followTarget = target;

    public void UpdateAnchor(Vector3 position, Vector3 direction)
    {
        _anchorPosition = position;
        // A direction shorter than 0.1 has no usable heading, so the last one is kept.
        if (direction.LengthSquared() > 0.01f)
            _moveDirection = Vector3.Normalize(direction);
    }

    protected override void OnFirstFrame() => Listen(QuarterTickManager.Instance.OnTickEvent, OnQuarterTick);

    private void OnQuarterTick(float deltaTime)
    {
        if (State.Get() == EFormationState.Disbanded)
            return;

        if (_members.RemoveAll(static member => member.IsDestroyed) > 0)
        {
            RecalculateSlots();
            PushFormationOffsetsToTasks();
        }

        // The pattern also fails on null, so a squad that has no leader by its next tick is
        // dissolved.
        if (_members.Count < 2 || _followTarget is not { Object.IsGone: false } leader)
        {
            Disband();
            return;
        }

        UpdateAnchor(leader.Position, leader.Forward);
        if (GameTime.Now - _lastTerrainCheckTime > TerrainCheckInterval)
            ChooseFormation();
        // Of 4 members all must be in place (3.2), of 6 five (4.8). Once Formed, stragglers do not
        // change the state back.
        if (State.Get() != EFormationState.Formed && CountArrived() >= ConvergenceShare * _members.Count)
            State.Set(EFormationState.Formed);
    }

    private void ChooseFormation()
    {
        _lastTerrainCheckTime = GameTime.Now;
        // The width is always that of a line, even while in column: a column's width is 0, for
        // which the probe would always answer Line. With 4 members 10 m apart it is 30 m, so Auto
        // gives a column below 18 m of room and a wedge below 36 m.
        EFormationType type = FormationType.Get() != EFormationType.Auto
            ? FormationType.Get()
            : TerrainWidthProbe.ResolveFormationType(_anchorPosition, _moveDirection, FormationGeometry.CalculateFormationWidth(EFormationType.Line, _members.Count, Spacing));
        if (type == ResolvedFormationType.Get())
            return;

        ResolvedFormationType.Set(type);
        Reform();
    }

    private void Reform()
    {
        State.Set(EFormationState.Reforming);
        RecalculateSlots();
        PushFormationOffsetsToTasks();
    }

    private int CountArrived() => _members
        .Where((member, i) => Vector3.Distance(member.GetPosition(), FormationGeometry.LocalToWorld(_offsets[i], _anchorPosition, _moveDirection)) <= ConvergenceRadius)
        .Count();

    private void RecalculateSlots()
    {
        _offsets = new Vector3[_members.Count];
        FormationGeometry.CalculateOffsets(ResolvedFormationType.Get(), _offsets, _members.Count, Spacing);
    }

    private void PushFormationOffsetsToTasks()
    {
        foreach ((BaseInitSystem member, Vector3 offset) in _members.Zip(_offsets))
        {
            // The offset goes first, so that it is in place when the flag announces a slot.
            OrderOf(member)?.FormationOffset.Set(offset);
            OrderOf(member)?.HasFormationSlot.Set(true);
        }
    }

    private void Dismiss()
    {
        // Must precede the clearing, which loses track of whose flags to reset.
        _members.ForEach(TakeSlotFrom);
        _members.Clear();
        (_offsets, _followTarget) = ([], null);
    }

    private static void TakeSlotFrom(BaseInitSystem member) => OrderOf(member)?.HasFormationSlot.Set(false);

    private static CommanderTask? OrderOf(BaseInitSystem member) => member is VehicleInitSystem vehicle && vehicle.TryGetCommanderTask(out CommanderTask? order) ? order : null;

    private static float RadiusOf(BaseInitSystem member) =>
        (member is VehicleInitSystem vehicle ? PathProfile.FromVehicleType(vehicle.CurPlayerStateParam.botVehicleType) : PathProfile.Default).vehicleRadius;
}

/*
 * Keeps a vehicle's battle records up to date from received reports and tests whether two states
 * differ enough to send. Subclasses own the records and hand them out through the abstract
 * getters; the setters write straight into what those return. Ammunition entries are found by ID
 * through TryFind, which remembers list positions in two dictionaries. The dirty checks are static
 * and touch no vehicle state, so a caller supplies both the old and the new value.
 */
using System.Collections.Concurrent;
using System.Diagnostics.CodeAnalysis;

namespace Network.Battle;

/// <summary>A vehicle of an online battle. Received reports are written into its records. Also decides when a change is worth sending.</summary>
public abstract class AbstractVehicleEntity
{
    private const float PositionStep = 0.02f, RotationDot = 0.95f, VelocityStep = 0.005f, AngularVelocityStep = 0.02f;
    private const float AimDot = 0.99f, InputStep = 0.05f;

    // Entries are never removed from the lists, so a cached index stays valid.
    private readonly ConcurrentDictionary<int, int> _moduleIdAmmunitionIndexMap = new(), _fireIdAmmunitionIndexMap = new();

    public abstract uint GetVehicleId();
    public abstract VehicleInfoState GetVehicleInfo();
    public abstract VehicleTransform GetVehicleTransform();
    public abstract TurretTransform GetTurretTransform();
    /// <summary>
    /// Must return the live record, not a copy: SetHp and SetModuleState change the object they get
    /// here.
    /// </summary>
    public abstract VehicleDamageState GetVehicleDamageState();
    public abstract VehicleControllerState GetVehicleControllerState();
    /// <summary>
    /// Must return the same growing list on each call, since new entries are added to it and cached
    /// positions point into it. The same holds for the fire system list.
    /// </summary>
    public abstract List<ModuleAmmunitionCount> GetModuleAmmunitionCounts();
    public abstract List<FireSystemAmmunitionCount> GetFireSystemAmmunitionCounts();

    public uint GetControllerPlayerId() => GetVehicleControllerState().ControllerPlayerId;

    /// <summary>
    /// One part over its limit is enough, and a difference equal to the limit does not count. For
    /// unit quaternions the dot product is the cosine of half the angle between them, so 0.95 means
    /// a turn of about 36 degrees. The four vectors or rotations must be set on both sides.
    /// </summary>
    public static bool CheckVehicleTransformDirty(VehicleTransform a, VehicleTransform b) =>
        Vector3.Distance(a.Position!, b.Position!) > PositionStep
        || Quaternion.Dot(a.Rotation!, b.Rotation!) < RotationDot
        || Vector3.Distance(a.Velocity!, b.Velocity!) > VelocityStep
        || Vector3.Distance(a.AngularVelocity!, b.AngularVelocity!) > AngularVelocityStep;

    /// <summary>
    /// For unit vectors 0.99 is the cosine of about 8 degrees, so smaller aim changes are not
    /// reported.
    /// </summary>
    public static bool CheckTurretTransformDirty(TurretTransform a, TurretTransform b) => Vector3.Dot(a.AimDirection!, b.AimDirection!) < AimDot;

    public static bool CheckMovementDirty(TankMovement a, TankMovement b) =>
        Math.Abs(a.AccelG - b.AccelG) > InputStep || Math.Abs(a.SteerG - b.SteerG) > InputStep;

    public virtual void SetHp(int hp) => GetVehicleDamageState().Hp = hp;

    public virtual void SetModuleState(VehicleModuleState state)
    {
        List<VehicleModuleState> states = GetVehicleDamageState().VehicleModuleStates;
        // The search and the insertion must happen under one lock, or two threads could both miss
        // a module and add it twice. Other code that walks this list has to lock the same object.
        lock (states)
        {
            if (states.Find(known => known.ModuleId == state.ModuleId) is not { } own)
                states.Add(own = new VehicleModuleState());
            // Copying into an own record leaves the received one free to be recycled.
            own.Set(state);
        }
    }

    public bool TryGetModuleAmmunitionCount(int moduleId, [NotNullWhen(true)] out ModuleAmmunitionCount? count) =>
        TryFind(GetModuleAmmunitionCounts(), _moduleIdAmmunitionIndexMap, moduleId, static entry => entry.ModuleId, out count);

    public bool TryGetFireSystemAmmunitionCount(int fireId, [NotNullWhen(true)] out FireSystemAmmunitionCount? count) =>
        TryFind(GetFireSystemAmmunitionCounts(), _fireIdAmmunitionIndexMap, fireId, static entry => entry.FireId, out count);

    /// <summary>Copies the values, and does not keep the received records.</summary>
    public virtual void SetVehicleModuleAmmunitionCount(List<ModuleAmmunitionCount> received)
    {
        foreach (ModuleAmmunitionCount entry in received)
        {
            // A new entry needs no index update here, because the next lookup searches for it and
            // stores its place. Modules missing from the report keep their counts.
            if (!TryGetModuleAmmunitionCount(entry.ModuleId, out ModuleAmmunitionCount? own))
                GetModuleAmmunitionCounts().Add(own = new ModuleAmmunitionCount { ModuleId = entry.ModuleId });
            (own.AmmunitionCount, own.ReadyAmmunitionCount) = (entry.AmmunitionCount, entry.ReadyAmmunitionCount);
        }
    }

    /// <summary>Copies the values, and does not keep the received records.</summary>
    public virtual void SetVehicleFireSystemAmmunitionCount(List<FireSystemAmmunitionCount> received)
    {
        foreach (FireSystemAmmunitionCount entry in received)
        {
            // A known weapon keeps its array and length: [7] received over [5, 3] gives [7, 3]. A
            // new weapon gets a cloned array, so it shares none with the received record.
            if (TryGetFireSystemAmmunitionCount(entry.FireId, out FireSystemAmmunitionCount? own))
                SyncBulletCounts(entry.BulletCounts, own.BulletCounts);
            else
                GetFireSystemAmmunitionCounts().Add(new FireSystemAmmunitionCount { FireId = entry.FireId, BulletCounts = [.. entry.BulletCounts] });
        }
    }

    /// <summary>Copies as many counts as both arrays have.</summary>
    public static void SyncBulletCounts(int[] source, int[] target) => Array.Copy(source, target, Math.Min(source.Length, target.Length));

    private static bool TryFind<T>(List<T> entries, ConcurrentDictionary<int, int> places, int id, Func<T, int> idOf, [NotNullWhen(true)] out T? found)
        where T : class
    {
        found = null;
        // A remembered place is used without comparing IDs again, so entries must not be reordered
        // either. A place beyond the end, such as 3 in a list of two, leads to a new search.
        if (!places.TryGetValue(id, out int place) || place >= entries.Count)
        {
            place = entries.FindIndex(entry => idOf(entry) == id);
            // A miss is not remembered, so an entry added later can still be found.
            if (place < 0)
                return false;
            places[id] = place;
        }

        found = entries[place];
        return true;
    }
}

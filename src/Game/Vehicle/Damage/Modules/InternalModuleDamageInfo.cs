namespace Vantrel.Core;

/// <summary>The reason why damage to its modules has knocked out a unit.</summary>
public enum ModuleKnockdownType
{
    none = 0, crew_number = 1, ammo_shell = 2, main_part = 3, dead_body = 4, main_structure = 5, fire_burned = 6
}

public enum EShellPointType { Explosive = 0, Kinetic = 1, Heat = 2, OverPressure = 3 }

/// <summary>
/// What one shot or fire did inside one unit: the paths of its core and fragments, and the damaged
/// modules in order. The knock-down rule stores its verdict here; damage replays show the rest.
/// </summary>
public sealed class InternalModuleDamageInfo : IRecyable
{
    private const int MaxShellPoints = 768;

    /// <summary>Path segments of the core, of fragments and of blasts.</summary>
    public readonly List<(Vector3 Start, Vector3 End)> shellPoints = [];

    /// <summary>The worst state that each damaged module reached, by its index within the unit.</summary>
    public readonly Dictionary<int, InternalModuleState> damageStateDict = [];

    /// <summary>Indices of the damaged modules, in the order in which they were hit.</summary>
    public readonly List<int> damagedModuleID = [];

    /// <summary>
    /// Type of the path segments, and distance that the core had travelled when they began.
    /// Each entry holds for all segments from the index SegmentCount on, up to the next entry.
    /// </summary>
    public readonly List<(int SegmentCount, float Distance, EShellPointType Type)> kernelPoints = [];

    /// <summary>Distance that the core had travelled when each module was damaged. The first damaged module has the ordinal 1.</summary>
    public readonly List<(int Ordinal, float Distance)> kernelModules = [];

    /// <summary>Steps of the core, with the distance travelled at the end of each.</summary>
    public readonly List<(Vector3 From, Vector3 To, float Distance)> kernelMovePoints = [];

    private WeaponHandle _fireOwner;

    /// <summary>The attacker's weapon. Null without an attacker, or once the attacker has left the battle.</summary>
    public IBaseFireSystem? fireOwner
    {
        get => _fireOwner.Weapon;
        set => _fireOwner = new WeaponHandle(value);
    }

    public BaseInitSystem? hitOwner;
    public Vector3 bulletDir;
    public Vector3 hitPoint;
    public ModuleKnockdownType knockdownType;

    /// <summary>Length of the core's path, in metres.</summary>
    public float kernelDistance;
    public float overpressureDistance;
    public Vector3 overpressurePoint;
    public float overpressureRadius;
    public long bulletUid;

    /// <summary>Whether nothing has stopped the core.</summary>
    public bool isFullPenetration;

    /// <summary>Adds a path segment, unless there are already as many as a replay can show.</summary>
    public void AddShellPoint(Vector3 start, Vector3 end)
    {
        if (shellPoints.Count < MaxShellPoints)
            shellPoints.Add((start, end));
    }

    public void DoKernelPoint(float distance, EShellPointType type)
    {
        kernelDistance = Math.Max(kernelDistance, distance);
        kernelPoints.Add((shellPoints.Count, distance, type));
    }

    public void AddKernelMovePoint(Vector3 from, Vector3 to, float distance)
    {
        kernelDistance = Math.Max(kernelDistance, distance);
        kernelMovePoints.Add((from, to, distance));
    }

    /// <summary>Records the damage to a module. Call this after the damage, with the module that really took it.</summary>
    public void CreateDamageToModule(float distance, InternalModule module)
    {
        int key = (int)module.GetIndex();
        InternalModuleState state = module.Component?.GetModuleState() ?? InternalModuleState.Good;
        if (!damageStateDict.TryGetValue(key, out InternalModuleState worst))
        {
            damagedModuleID.Add(key);
            kernelModules.Add((damagedModuleID.Count, distance));
        }

        if (state > worst)
            damageStateDict[key] = state;
    }

    /// <summary>Distance that the core had travelled when this segment began, and the segment's type.</summary>
    public void GetKernelPoint(int index, out float distance, out EShellPointType type)
    {
        (_, distance, type) = kernelPoints.FindLast(point => point.SegmentCount <= index);
    }

    public float GetKernelModuleDistance(int index) => kernelModules.FindLast(module => module.Ordinal <= index).Distance;

    /// <summary>Converts all points and directions from world space to the given space.</summary>
    public void MoveInto(Transform space)
    {
        (hitPoint, overpressurePoint, bulletDir) = (space.ToLocal(hitPoint), space.ToLocal(overpressurePoint), space.DirectionToLocal(bulletDir));
        for (int i = 0; i < shellPoints.Count; i++)
            shellPoints[i] = (space.ToLocal(shellPoints[i].Start), space.ToLocal(shellPoints[i].End));
        for (int i = 0; i < kernelMovePoints.Count; i++)
            kernelMovePoints[i] = (space.ToLocal(kernelMovePoints[i].From), space.ToLocal(kernelMovePoints[i].To), kernelMovePoints[i].Distance);
    }

    public InternalModuleDamageInfo Clone()
    {
        InternalModuleDamageInfo copy = RecycleClassManager.Get<InternalModuleDamageInfo>();
        copy.shellPoints.AddRange(shellPoints);
        foreach ((int module, InternalModuleState state) in damageStateDict)
            copy.damageStateDict.Add(module, state);
        copy.damagedModuleID.AddRange(damagedModuleID);
        copy.kernelPoints.AddRange(kernelPoints);
        copy.kernelModules.AddRange(kernelModules);
        copy.kernelMovePoints.AddRange(kernelMovePoints);
        copy._fireOwner = _fireOwner;
        copy.hitOwner = hitOwner;
        copy.bulletDir = bulletDir;
        copy.hitPoint = hitPoint;
        copy.knockdownType = knockdownType;
        copy.kernelDistance = kernelDistance;
        copy.overpressureDistance = overpressureDistance;
        copy.overpressurePoint = overpressurePoint;
        copy.overpressureRadius = overpressureRadius;
        copy.bulletUid = bulletUid;
        copy.isFullPenetration = isFullPenetration;
        return copy;
    }

    public void OnRecycled()
    {
        shellPoints.Clear();
        damageStateDict.Clear();
        damagedModuleID.Clear();
        kernelPoints.Clear();
        kernelModules.Clear();
        kernelMovePoints.Clear();
        _fireOwner = default;
        hitOwner = null;
        bulletDir = default;
        hitPoint = default;
        knockdownType = ModuleKnockdownType.none;
        kernelDistance = 0;
        overpressureDistance = 0;
        overpressurePoint = default;
        overpressureRadius = 0;
        bulletUid = 0;
        isFullPenetration = false;
    }
}

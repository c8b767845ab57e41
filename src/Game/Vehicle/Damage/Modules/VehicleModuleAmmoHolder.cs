namespace Vantrel.Core;

/// <summary>
/// The ammo racks of one gun. Ready racks are emptied first and can make the gun faster; the loader refills them from the others once the
/// gun is loaded.
/// </summary>
public sealed class VehicleModuleAmmoHolder
{
    private const string TurretRacks = "TurretInternalModule";

    // Defaults for a ready rack, relative to the gun's reload time.
    private const float ReadyRackSpeedup = -0.25f;
    private const float ReadyRackShareOfReload = 0.75f;

    private readonly InternalModule[] _readyRacks;
    private readonly InternalModule[] _otherRacks;

    public VehicleModuleAmmoHolder(TankFire tankFire, IEnumerable<InternalModule> racks)
    {
        this.tankFire = tankFire;
        InternalModule[] modules = [.. racks.OrderBy(static rack => rack.moduleSortPriority)];
        if (!Array.Exists(modules, static rack => rack.isReadyRack || rack.moduleSortPriority > 0) && modules.Length > 1 &&
            modules[0].Transform.Parent?.Object.Name == TurretRacks)
            MakeReadyRack(modules[0]);

        _readyRacks = Array.FindAll(modules, static rack => rack.isReadyRack);
        _otherRacks = Array.FindAll(modules, static rack => !rack.isReadyRack);
        int shellsPerRack = (int)MathF.Ceiling((float)tankFire.tankFireParam!.AmmoCount / modules.Length);
        foreach (InternalModule rack in modules)
            rack.Component!.SetTotalAmmoCount(rack.maxAmmoCapacity >= 1 ? rack.maxAmmoCapacity : shellsPerRack);
        FillReadyAmmo();
    }

    public TankFire tankFire { get; }

    /// <summary>Capacity of the ready racks.</summary>
    public int maxReadyAmmoCapacity => _readyRacks.Sum(static rack => rack.Component!.TotalAmmoCount);

    /// <summary>Whether the loader has put a shell directly into the gun, since the ready racks were empty.</summary>
    public bool HasShellInBreech { get; set; }

    /// <summary>Number of shells in the ready racks.</summary>
    public int GetCurrentReadyAmmoCount()
    {
        // Called up to four times a second for each gun: Sum() over the array would allocate each time.
        int count = 0;
        foreach (InternalModule rack in _readyRacks)
            count += Math.Min(rack.Component!.CurAmmoCount, rack.Component.ReadyAmmoCount);
        return count;
    }

    /// <summary>The first ready rack that has room, or null.</summary>
    public InternalModule? GetRackToFill() => Array.Find(_readyRacks, static rack => rack.Component!.ReadyAmmoCount < rack.Component.TotalAmmoCount);

    public void OnFired(IBaseFireSystem gun, long index)
    {
        if (HasShellInBreech)
            HasShellInBreech = false;
        else if (Array.Find(_readyRacks, static rack => rack.Component!.ReadyAmmoCount > 0) is { } rack)
            rack.Component!.ReadyAmmoCount--;
        SpreadShells();
    }

    /// <summary>
    /// Distributes the gun's shells to the racks anew, with the ready racks first. Called when the number of shells was set, for example by a
    /// supply.
    /// </summary>
    public void OnBulletCountChanged()
    {
        FillReadyAmmo();
        SpreadShells();
    }

    /// <summary>Distributes the gun's remaining shells to the racks, from the first to the last.</summary>
    public void SpreadShells()
    {
        int left = tankFire.bulletCountList.Sum();
        foreach (InternalModule rack in _readyRacks)
            left -= Fill(rack.Component!, Math.Min(rack.Component!.ReadyAmmoCount, left));
        foreach (InternalModule rack in _otherRacks)
            left -= Fill(rack.Component!, left);

        // The last of these racks also takes the shells that are left.
        if (left > 0 && _otherRacks.Length > 0)
        {
            InternalModuleComponent last = _otherRacks[^1].Component!;
            last.SetAmmoCount(last.CurAmmoCount + left, last.TotalAmmoCount + left);
        }

        tankFire.SetActiveAmmoModule(Array.FindLast(_readyRacks, HasShells) ?? Array.FindLast(_otherRacks, HasShells));
    }

    private static bool HasShells(InternalModule rack) => rack.Component!.CurAmmoCount > 0;

    private static int Fill(InternalModuleComponent rack, int shells)
    {
        int count = Math.Clamp(shells, 0, rack.TotalAmmoCount);
        rack.SetAmmoCount(count, rack.TotalAmmoCount);
        return count;
    }

    private void FillReadyAmmo()
    {
        foreach (InternalModule rack in _readyRacks)
            rack.Component!.ReadyAmmoCount = rack.Component.TotalAmmoCount;
    }

    private void MakeReadyRack(InternalModule rack)
    {
        rack.isReadyRack = true;
        if (!rack.isCustomAmmoRackInUseReloadTimeCoff)
        {
            rack.isCustomAmmoRackInUseReloadTimeCoff = true;
            rack.customAmmoRackInUseReloadTimeCoff = ReadyRackSpeedup;
        }

        if (!rack.isCustomReadyRackReloadTime)
        {
            rack.isCustomReadyRackReloadTime = true;
            rack.customReadyRackReloadTime = tankFire.tankFireParam!.isSimpleFireState
                ? tankFire.tankFireParam.ReloadTime * ReadyRackShareOfReload
                : Math.Clamp(tankFire.GetCaliber() / 10f, 3, 30);
        }
    }
}

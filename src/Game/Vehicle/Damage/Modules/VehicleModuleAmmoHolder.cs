namespace Vantrel.Core;

/// <summary>
/// The racks of one gun. Those beside the gun are emptied first and make it faster; the loader fills them again from the others
/// while the gun is silent.
/// </summary>
public sealed class VehicleModuleAmmoHolder
{
    private const string TurretRacks = "TurretInternalModule";

    // Of a rack beside the gun whose maker says nothing.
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

    /// <summary>So many shells fit beside the gun.</summary>
    public int maxReadyAmmoCapacity => _readyRacks.Sum(static rack => rack.Component!.TotalAmmoCount);

    /// <summary>The loader has put a shell straight into the gun, as no rack beside it had any.</summary>
    public bool HasShellInBreech { get; set; }

    /// <summary>So many lie beside the gun now.</summary>
    public int GetCurrentReadyAmmoCount()
    {
        // Asked four times a second for every gun: a sum over the array would leave an object behind each time.
        int count = 0;
        foreach (InternalModule rack in _readyRacks)
            count += Math.Min(rack.Component!.CurAmmoCount, rack.Component.ReadyAmmoCount);
        return count;
    }

    /// <summary>The first rack beside the gun that has room, or null.</summary>
    public InternalModule? GetRackToFill() => Array.Find(_readyRacks, static rack => rack.Component!.ReadyAmmoCount < rack.Component.TotalAmmoCount);

    public void OnFired(IBaseFireSystem gun, long index)
    {
        if (HasShellInBreech)
            HasShellInBreech = false;
        else if (Array.Find(_readyRacks, static rack => rack.Component!.ReadyAmmoCount > 0) is { } rack)
            rack.Component!.ReadyAmmoCount--;
        SpreadShells();
    }

    /// <summary>The gun has been resupplied.</summary>
    public void OnBulletCountChanged()
    {
        FillReadyAmmo();
        SpreadShells();
    }

    /// <summary>Fills the racks from the first to the last with what the gun has left.</summary>
    public void SpreadShells()
    {
        int left = tankFire.bulletCountList.Sum();
        foreach (InternalModule rack in _readyRacks)
            left -= Fill(rack.Component!, Math.Min(rack.Component!.ReadyAmmoCount, left));
        foreach (InternalModule rack in _otherRacks)
            left -= Fill(rack.Component!, left);

        // More shells than the racks were made for lie in and around the last one.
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

namespace Vantrel.Core.Data;

/// <summary>Values that the inspector shows and edits, but that are not fields of the inspected record: the roles of the crew.</summary>
public sealed class VehicleDIYInspectorProperty
{
    /// <summary>Roles of crew members, by the index of the module in the part.</summary>
    public readonly Dictionary<int, VehicleDIYCrewProperty> crewProperties = [];

    public void Clear() => crewProperties.Clear();
}

/// <summary>The roles of one member of the crew, as switches.</summary>
public sealed class VehicleDIYCrewProperty
{
    public readonly ToggleProperty commander = new();
    public readonly ToggleProperty driver = new();
    public readonly ToggleProperty gunner = new();
    public readonly ToggleProperty radioman = new();
    public readonly ToggleProperty reloader = new();

    /// <summary>The roles that are switched on.</summary>
    public IEnumerable<ECrewType> GetTypes() =>
        from role in new[] { (commander, ECrewType.Commander), (driver, ECrewType.Driver), (gunner, ECrewType.Gunner), (radioman, ECrewType.Radioman), (reloader, ECrewType.Reloader) }
        where role.Item1.isEnabled
        select role.Item2;
}

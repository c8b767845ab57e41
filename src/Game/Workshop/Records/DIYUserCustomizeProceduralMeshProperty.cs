namespace Vantrel.Core.Data;

/// <summary>
/// Values of a mesh with controls that stretch and bend it. The names of the controls come from the part; only
/// their values are stored.
/// </summary>
public sealed class DIYUserCustomizeProceduralMeshProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty MeshTitleLabel = new("MeshLabel", true);
    public ToggleProperty isColliderEnabled = new();

    /// <summary>Values of the controls, in the part's order.</summary>
    public List<FloatToggleableProperty> properties = [];
    public IntToggleableProperty armor = new(100);
    public ToggleProperty isIntermittentArmor = new();

    [NotStored] private readonly List<string> _propertyNames = [];

    public DIYUserCustomizeProceduralMeshProperty()
    {
    }

    /// <param name="meshControlPairs">The part's controls.</param>
    /// <param name="armor">Thickness of the part's plate.</param>
    /// <param name="isIntermittentArmor">Whether the plate is intermittent armour.</param>
    /// <param name="isEmptyValues">Leaves the values empty, to be filled from JSON.</param>
    public DIYUserCustomizeProceduralMeshProperty(MeshControlPair[] meshControlPairs, int armor, bool isIntermittentArmor, bool isEmptyValues)
    {
        foreach (MeshControlPair control in meshControlPairs)
        {
            _propertyNames.Add(control.displayName);
            if (!isEmptyValues)
                properties.Add(new FloatToggleableProperty());
        }

        this.armor.SetValue(armor);
        this.isIntermittentArmor.SetValue(isIntermittentArmor);
    }

    public override List<string> GetEditableFields(bool isAllFields) =>
        [.. base.GetEditableFields(isAllFields), nameof(MeshTitleLabel), nameof(isColliderEnabled), nameof(armor), nameof(isIntermittentArmor), .. _propertyNames];

    public override object? GetField(string fieldName) =>
        _propertyNames.IndexOf(fieldName) is >= 0 and var control ? properties.ElementAtOrDefault(control) : base.GetField(fieldName);
}

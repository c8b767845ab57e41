/*
 * Holds how far and how fast a turret and its gun move, its stabilizers, an offset for the
 * camera's target, and the modules connected to it. GetEditableFields builds the inspector's list
 * from the current state of two toggles, and SetPropertyInfos bounds the numbers and marks those
 * toggles for a refresh. The connected modules are not among the names added here; they go through
 * GetConnectedModules and SetConnectedModules.
 */
namespace Vantrel.Core.Data;

public sealed class DIYUserCustomizeTurretProperty : DIYUserCustomizeBaseProperty, IConnectedModulesProperty
{
    public DisplayTitleLabelProperty turretTitleLabel = new("TurretLabel", true);

    /// <summary>Whether the inspector shows the offset below. It applies even if this is off.</summary>
    public ToggleProperty isCustomizePoints = new();

    /// <summary>Offset of the camera's target.</summary>
    public Vector3Property followPointOffset = new();
    public ToggleProperty turretVisiblity = new(true);
    public FloatClampToggleableProperty maxTurretAngle = new(180);
    public FloatClampToggleableProperty UpMaxDegree = new(30);
    public FloatClampToggleableProperty DownMaxDegree = new(10);
    public FloatClampToggleableProperty turretDegreesPerSecond = new(30);
    public FloatClampToggleableProperty gunDegreesPerSecond = new(20);
    public ToggleProperty isVerticalStabilizer = new();
    public ToggleProperty isHorizontalStabilizer = new();

    /// <summary>True to use the speeds below in the module mode.</summary>
    public ToggleProperty isModuleOverride = new();
    public FloatClampToggleableProperty moduleTurretDegreesPerSecond = new(30);
    public FloatClampToggleableProperty moduleGunDegreesPerSecond = new(20);
    public string[] connectedModules = [];

    /// <summary>
    /// Returns the stored array itself, not a copy, so a caller that changes an element changes
    /// this record.
    /// </summary>
    public string[] GetConnectedModules() => connectedModules;

    /// <summary>
    /// Keeps the caller's array without copying it. The parameter hides the field, hence the
    /// explicit "this".
    /// </summary>
    public void SetConnectedModules(string[] connectedModules) => this.connectedModules = connectedModules;

    public override List<string> GetEditableFields(bool isAllFields)
    {
        // The names below are appended to the very list that the base returns, so the base must
        // not hand out a shared or cached one.
        List<string> fields = base.GetEditableFields(isAllFields);
        fields.AddRange([nameof(turretTitleLabel), nameof(isCustomizePoints)]);
        if (isCustomizePoints.isEnabled)
            fields.Add(nameof(followPointOffset));

        fields.AddRange([
            nameof(turretVisiblity), nameof(maxTurretAngle), nameof(UpMaxDegree), nameof(DownMaxDegree), nameof(turretDegreesPerSecond),
            nameof(gunDegreesPerSecond), nameof(isVerticalStabilizer), nameof(isHorizontalStabilizer), nameof(isModuleOverride)
        ]);
        if (isAllFields || isModuleOverride.isEnabled)
            fields.AddRange([nameof(moduleTurretDegreesPerSecond), nameof(moduleGunDegreesPerSecond)]);
        return fields;
    }

    public override void SetPropertyInfos()
    {
        base.SetPropertyInfos();
        // GetEditableFields reads both toggles, so a list fetched before one of them changed is
        // out of date.
        isModuleOverride.refreshOnChanged = true;
        isCustomizePoints.refreshOnChanged = true;
        maxTurretAngle.SetRange(0, 180);
        UpMaxDegree.SetRange(-90, 90);
        DownMaxDegree.SetRange(-90, 90);
        foreach (FloatClampToggleableProperty speed in new[] { turretDegreesPerSecond, gunDegreesPerSecond, moduleTurretDegreesPerSecond, moduleGunDegreesPerSecond })
            speed.SetRange(0, 500);
    }
}

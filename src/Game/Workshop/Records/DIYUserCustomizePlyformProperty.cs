/*
 * Holds everything about a mesh that the player models, which can be seen, act as an armour plate
 * or act as an internal module. The mesh type decides which of these roles apply, and
 * GetEditableFields lists the rows for them through IsVisible, IsHitBox and IsModule. Limits are
 * set in two places: the constructor limits the material, as it receives the number of presets,
 * and SetPropertyInfos limits the other numbers.
 */
namespace Vantrel.Core.Data;

/// <summary>Purpose of a modelled mesh.</summary>
public enum EMeshType { Visual = 0, VisualHitBox = 1, HitBox = 2, InternalModule = 3, VisualInternalModule = 4 }

/// <summary>Values of a mesh that the player models.</summary>
public sealed class DIYUserCustomizePlyformProperty : DIYUserCustomizeBaseProperty
{
    public DisplayTitleLabelProperty PlyformTitleLabel = new("MeshLabel", true);
    public HelpBoxProperty help = HelpBoxProperty.ForManual("PlyformHelp", "/manual/workshop/60dbefcbf723d053.html");
    public ToggleProperty isColliderEnabled = new();
    public EnumProperty<EMeshType> meshType = new(EMeshType.Visual);
    public FloatClampToggleableProperty uvScale = new(0.1f);

    /// <summary>Index of the mesh's material among the part's presets.</summary>
    public IntClampToggleableProperty materialPreset = new();

    public DisplayTitleLabelProperty HitBoxTitleLabel = new("HitBoxLabel", true);
    public IntClampToggleableProperty hitBoxArmor = new(50);
    public EnumProperty<HitBox.EHitBoxType> hitBoxType = new(HitBox.EHitBoxType.Simple);
    public FloatClampToggleableProperty hitBoxReactiveArmorSize = new(0.5f);
    public IntClampToggleableProperty hitBoxReactiveMaxProtectPenetration = new(200);
    /// <summary>
    /// Set here as well as in SetPropertyInfos, so the flag already holds in a new record.
    /// </summary>
    public ToggleProperty hitBoxIsOverrideAntiHEATArmor = new() { refreshOnChanged = true };
    public IntClampToggleableProperty hitBoxAntiHEATArmor = new(50);

    public DisplayTitleLabelProperty ModuleTitleLabel = new("ModuleLabel", true);
    public IntClampToggleableProperty moduleHitPoint = new(100);
    public IntClampToggleableProperty moduleArmor = new(50);
    public EnumProperty<EInternalModuleType> moduleType = new(EInternalModuleType.Transmission);
    /// <summary>
    /// One switch for each role, so a crew member can have several at once.
    /// </summary>
    public ToggleProperty crewCommander = new();
    public ToggleProperty crewDriver = new();
    public ToggleProperty crewGunner = new();
    public ToggleProperty crewRadioer = new();
    public ToggleProperty crewReloader = new();

    /// <param name="materialPresets">Number of materials that the part offers.</param>
    public DIYUserCustomizePlyformProperty(int materialPresets) => materialPreset.SetRange(0, materialPresets - 1, true);

    /// <summary>
    /// Most values count without their switches, so a default such as 50 armour can take effect
    /// untouched.
    /// </summary>
    public override bool IgnoresToggles => true;

    /// <summary>
    /// The three tests overlap: VisualInternalModule is both module and visible, while
    /// InternalModule is a module only. A new mesh type must be added to each test that it should
    /// pass.
    /// </summary>
    public bool IsModule => meshType.GetValue() is EMeshType.InternalModule or EMeshType.VisualInternalModule;
    private bool IsVisible => meshType.GetValue() is EMeshType.Visual or EMeshType.VisualHitBox or EMeshType.VisualInternalModule;
    private bool IsHitBox => meshType.GetValue() is EMeshType.HitBox or EMeshType.VisualHitBox;

    public override List<string> GetEditableFields(bool isAllFields)
    {
        List<string> fields = [.. base.GetEditableFields(isAllFields), nameof(PlyformTitleLabel), nameof(help), nameof(isColliderEnabled), nameof(meshType), nameof(uvScale)];
        // The highest index is the number of presets minus one. With three presets it is 2 and the
        // row appears; with one it is 0 and there is nothing to choose, so even isAllFields does
        // not show the row.
        if ((isAllFields || IsVisible) && materialPreset.GetMaxValue() > 0)
            fields.Add(nameof(materialPreset));

        if (isAllFields || IsHitBox)
        {
            fields.AddRange([nameof(HitBoxTitleLabel), nameof(hitBoxArmor), nameof(hitBoxType), nameof(hitBoxIsOverrideAntiHEATArmor)]);
            if (isAllFields || hitBoxIsOverrideAntiHEATArmor.isEnabled)
                fields.Add(nameof(hitBoxAntiHEATArmor));
            // Independent of the test above: a reactive plate without the anti-HEAT override gets
            // these two rows but not hitBoxAntiHEATArmor.
            if (isAllFields || hitBoxType.GetValue() == HitBox.EHitBoxType.ReactiveArmor)
                fields.AddRange([nameof(hitBoxReactiveArmorSize), nameof(hitBoxReactiveMaxProtectPenetration)]);
        }

        if (isAllFields || IsModule)
        {
            fields.AddRange([nameof(ModuleTitleLabel), nameof(moduleHitPoint), nameof(moduleArmor), nameof(moduleType)]);
            // A new record has Transmission here, so the roles appear only after the player picks
            // Crew.
            if (isAllFields || moduleType.GetValue() == EInternalModuleType.Crew)
                fields.AddRange([nameof(crewCommander), nameof(crewDriver), nameof(crewGunner), nameof(crewRadioer), nameof(crewReloader)]);
        }

        return fields;
    }

    public override void SetPropertyInfos()
    {
        hitBoxIsOverrideAntiHEATArmor.refreshOnChanged = true;
        // The lower limit equals the default of 0.1, so the scale can only be raised from there.
        uvScale.SetRange(0.1f, 10);
        hitBoxArmor.SetRange(0, 2000, false);
        hitBoxReactiveArmorSize.SetRange(0.1f, 5);
        hitBoxReactiveMaxProtectPenetration.SetRange(1, 2000, false);
        moduleHitPoint.SetRange(0, 5000, false);
        moduleArmor.SetRange(0, 2000, false);
    }
}

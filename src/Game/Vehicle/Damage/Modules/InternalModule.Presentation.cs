/*
 * Turns a module's type, crew roles and damage state into what a display shows: a localised name,
 * an icon and colours. The names, icons and colours are plain lookups that change nothing, and
 * types without an entry of their own get a fallback. Only RefreshVisual alters the scene: it
 * starts LoadLook, which loads a material in the background and then tints it by type.
 */
namespace Vantrel.Core;

// Names, icons and colours for displays.
public sealed partial class InternalModule
{
    private static readonly Color Grey = new(0.4f, 0.5f, 0.64f);
    private static readonly Color Light = new(1, 1, 0.6f);
    /// <summary>
    /// The f suffix matters: in integers 235 / 255 and 4 / 255 are both 0, which would make this
    /// colour red.
    /// </summary>
    private static readonly Color Yellow = new(1, 235f / 255, 4f / 255);
    private static readonly Color Orange = new(1, 0.5f, 0);
    private static readonly Color Red = new(1, 0, 0);

    /// <summary>The localised name, such as "Engine". For a crewman, his roles if he has any, separated by semicolons.</summary>
    public string GetModuleName()
    {
        // The enum member's name doubles as the localisation key, so renaming a member changes the
        // text that is looked up.
        if (!IsCrew)
            return LocalizationManager.Get(moduleType.ToString());

        var roles = new List<string>();
        if (isCommander)
            roles.Add("Commander");
        if (isDriver)
            roles.Add("Driver");
        if (isGunner)
            roles.Add("Gunner");
        if (isRadioer)
            roles.Add("Radioer");
        if (isReloader)
            roles.Add("Reloader");
        // Each role is localised before joining. GetDisplayName splits at the same semicolon, so
        // the separator must change in both places.
        return roles.Count == 0 ? LocalizationManager.Get("Crew") : string.Join(';', roles.Select(LocalizationManager.Get));
    }

    /// <summary>The localised name, such as "Commander, Gunner".</summary>
    public override string GetDisplayName() => LocalizationManager.List(GetModuleName().Split(';'));

    /// <summary>
    /// Returns without waiting for the load, so the new look may appear only later.
    /// </summary>
    public override void RefreshVisual() => LoadLook().Forget("The look of a module");

    public Texture? GetModuleIcon()
    {
        BuiltInIconConfig icons = GameRoot.GlobalCoreConfig.builtInIconConfig;
        // The first matching arm wins, so a commander who is also the gunner gets the commander
        // icon. A crewman without a role gets the repair icon.
        return moduleType switch
        {
            EInternalModuleType.Transmission => icons.transmissionIcon,
            EInternalModuleType.Engine => icons.engineIcon,
            EInternalModuleType.OilTank or EInternalModuleType.OilPipline => icons.oilTankIcon,
            EInternalModuleType.Traversing => icons.traversingIcon,
            EInternalModuleType.Breech => icons.breechIcon,
            EInternalModuleType.Elevator => icons.elevatorIcon,
            EInternalModuleType.Sighting => icons.sightingIcon,
            EInternalModuleType.AmmoShell => icons.ammoShellIcon,
            EInternalModuleType.InternalArmor => icons.internalArmorIcon,
            EInternalModuleType.Crew when isCommander => icons.commanderIcon,
            EInternalModuleType.Crew when isDriver => icons.driverIcon,
            EInternalModuleType.Crew when isGunner => icons.gunnerIcon,
            EInternalModuleType.Crew when isReloader => icons.reloaderIcon,
            EInternalModuleType.Crew when isRadioer => icons.radioerIcon,
            _ => icons.repairIcon
        };
    }

    /// <summary>
    /// With 5 of 10 hit points RefreshModuleState gives Middle, hence yellow; with 2 it gives
    /// Critical, hence orange. Good falls through to grey.
    /// </summary>
    public static Color GetModuleStateColor(InternalModuleState state) => state switch
    {
        InternalModuleState.Slight => Light,
        InternalModuleState.Middle => Yellow,
        InternalModuleState.Critical or InternalModuleState.Serious => Orange,
        InternalModuleState.Destroyed => Red,
        _ => Grey
    };

    /// <summary>Colours of the types in the armour view and the workshop.</summary>
    public static Color GetTypeColor(EInternalModuleType type) => type switch
    {
        EInternalModuleType.Transmission or EInternalModuleType.Engine or EInternalModuleType.WheelOrTrack => new Color(0.2f, 0.8f, 0.2f),
        EInternalModuleType.Breech or EInternalModuleType.AmmoShell or EInternalModuleType.AutoReloader or EInternalModuleType.Barrel => new Color(0.8f, 0.2f, 0.2f),
        EInternalModuleType.Traversing or EInternalModuleType.Elevator or EInternalModuleType.Radiator => new Color(0.2f, 0.2f, 0.8f),
        EInternalModuleType.Sighting or EInternalModuleType.OilPipline => new Color(0.2f, 0.5f, 0.8f),
        EInternalModuleType.MainStructure or EInternalModuleType.Bulkhead => new Color(0.2f, 0.8f, 0.8f),
        EInternalModuleType.OilTank => new Color(0.8f, 0.5f, 0.2f),
        EInternalModuleType.InternalArmor => new Color(0.2f, 0.2f, 0.6f),
        EInternalModuleType.SurfaceControlRope => new Color(0.5f, 0.2f, 0.8f),
        _ => new Color(0.8f, 0.8f, 0.6f)
    };

    private async Task LoadLook()
    {
        // The order matters: without a renderer nothing is loaded, and the renderer is checked
        // again after the await because it may have been removed meanwhile.
        if (Object.Get<MeshRenderer>() is not { } renderer ||
            await SimpleResourceManager.Instance.LoadSceneScopedAssetAsync<Material>("topcameramodule.mat") is not { } material || !renderer.Exists())
        {
            return;
        }

        renderer.Material = material;
        // The tint goes on the renderer, not into the material, so one material file serves
        // differently coloured types.
        renderer.Overrides.Set(ShaderProperty.Id("_BaseColor"), GetTypeColor(moduleType));
    }
}

/*
 * Builds the profile screen from child components that share one AvatarPanel_ViewBinding.
 * AvatarXmlCtrl adds the children in OnActivate. AvatarXmlComponent is the base class for such
 * children and leads both language binding and GarageProfileChangedEvent to Refresh, which a child
 * overrides to write stored values into its controls. The binding class holds the controls and has
 * no logic of its own.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Profile screen: portrait, flag, title and motto. Changes are saved at once.</summary>
public sealed class AvatarXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "avatar_ui.udoc";
    public override int GetUIOrder() => 2;
    /// <summary>
    /// Has to stay the type that AvatarXmlComponent names as its view, since the components read
    /// their controls through it.
    /// </summary>
    public override Type GetViewType() => typeof(AvatarPanel_ViewBinding);

    public override void OnActivate()
    {
        AddChild<AvatarTabXmlComponent>();
        AddChild<AvatarInfoXmlComponent>();
        AddChild<AvatarListXmlComponent>();
        AddChild<AvatarFlagXmlComponent>();
        AddChild<AvatarTitleXmlComponent>();
        // Without a configured server, the two statistics components are left out.
        // AvatarTabXmlComponent tests the same condition to hide their tabs, so change both
        // together.
        if (!AccountManager.IsConfigured)
            return;

        AddChild<AvatarStatsXmlComponent>();
        AddChild<AvatarVehicleStatsXmlComponent>();
    }
}

/// <summary>A part of the profile screen.</summary>
public abstract class AvatarXmlComponent : UIChildComponent<AvatarXmlCtrl, AvatarPanel_ViewBinding>
{
    /// <summary>
    /// Looked up at each read and not kept in a field, so a component needs no step of its own to
    /// follow a replaced record.
    /// </summary>
    protected static ClientAvatarInfo Record => CommonDataManager.Instance.GetAvatarInfo();

    /// <summary>
    /// Name of a flag: its own translation, else the name of its nation, else its code. A flag
    /// has its own translation if its country had another name at the time of the vehicles.
    /// </summary>
    protected static string NameOf(Flag flag) => LocalizationManager.LanguageKey.GetValueOrDefault($"FLAG_{flag.flagName}")
        ?? (Enum.TryParse(flag.flagName, ignoreCase: true, out NationType nation) ? nation.GetDisplayName() : flag.flagName);

    /// <summary>
    /// The sprite is assigned for a null vehicle too, so an earlier flag does not stay on the
    /// element.
    /// </summary>
    protected static void ApplyVehicleFlag(Icon element, VehicleInfo? vehicle) => element.Sprite = UiSprite.Of(vehicle?.GetFlagIcon());

    /// <summary>
    /// Refresh runs here and again on profile changes, so an override has to replace what it wrote
    /// before and not add to it.
    /// </summary>
    public override void BindL10n() => Refresh();

    /// <summary>
    /// An override must call the base method, as AvatarVehicleStatsXmlComponent does, or the
    /// component stops following profile changes.
    /// </summary>
    public override void AddListeners()
    {
        base.AddListeners();
        Listen<GarageProfileChangedEvent>(_ => Refresh());
    }

    /// <summary>Shows the stored values.</summary>
    protected virtual void Refresh() { }
}

/// <summary>
/// The null! initialisers only silence the compiler. The fields are null until the view is bound,
/// so components must not read them earlier, for instance in a constructor.
/// </summary>
public sealed class AvatarPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;
    public Button AvatarTabButton = null!;
    public Button FlagTabButton = null!;
    public Button TitleTabButton = null!;
    public Icon CurrentAvatar = null!;
    public TextBlock NickNameLabel = null!;
    public TextBlock AchievementTitleLabel = null!;
    public Icon CurrentFlag = null!;
    public TextBlock FlagNameLabel = null!;
    public TextField MottoField = null!;
    public Control AvatarScroll = null!;
    public Panel AvatarGrid = null!;
    public Control FlagScroll = null!;
    public Panel FlagGrid = null!;
    public Control TitleScroll = null!;
    public Panel TitleContainer = null!;

    public Button StatsTabButton = null!;
    public Control StatsScroll = null!;
    public TextBlock StatsLoginHintLabel = null!;
    public Control StatsContentContainer = null!;
    public TextBlock StatsBattlesValueLabel = null!;
    public TextBlock StatsSortiesValueLabel = null!;
    public TextBlock StatsWinRateValueLabel = null!;
    public TextBlock StatsWinStreakValueLabel = null!;
    public TextBlock StatsPlaytimeValueLabel = null!;
    public TextBlock StatsKillsValueLabel = null!;
    public TextBlock StatsAvgKillsValueLabel = null!;
    public TextBlock StatsDamageValueLabel = null!;
    public TextBlock StatsAvgDamageValueLabel = null!;
    public TextBlock StatsBlockedDamageValueLabel = null!;
    public Panel StatsBarChartContainer = null!;
    public Panel StatsHeatmapContainer = null!;
    public Control WeeklySection = null!;
    public TextBlock WeeklyMetaLabel = null!;
    public Panel WeeklyVehicleContainer = null!;

    public Button VehicleTabButton = null!;
    public Control VehicleView = null!;
    /// <summary>
    /// VehicleHead, VehicleScroll and VehiclePager are shown and hidden together by
    /// AvatarVehicleStatsXmlComponent, and VehicleEmptyLabel takes the opposite state.
    /// </summary>
    public Control VehicleHead = null!;
    public Button VehicleSortBattlesButton = null!;
    public Button VehicleSortKillsButton = null!;
    public Button VehicleSortAvgKillsButton = null!;
    public Button VehicleSortDamageButton = null!;
    public Button VehicleSortAvgDamageButton = null!;
    public Button VehicleSortBlockedButton = null!;
    /// <summary>
    /// Typed as ScrollViewer because the table is scrolled back to its start whenever a page is
    /// rendered.
    /// </summary>
    public ScrollViewer VehicleScroll = null!;
    public Panel VehicleContainer = null!;
    public TextBlock VehicleEmptyLabel = null!;
    public Control VehiclePager = null!;
    public Button VehiclePrevButton = null!;
    public TextBlock VehiclePageLabel = null!;
    public Button VehicleNextButton = null!;
}

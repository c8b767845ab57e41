/*
 * Creates the parts of the main layer and gives them one shared set of controls. GameMainUICtrl
 * names the layout, its order and its view type, and adds a child component for each feature when
 * it is activated. Children that derive from GameMainUIComponent reach the controls through its
 * view property. GameMainPanel_UIViewResource ties its fields to places in the layout by the paths
 * in their At attributes, so an element renamed or moved in the layout needs the same change
 * there.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Layer for common panels that stays open while the game runs.</summary>
public sealed class GameMainUICtrl : CanvasGameComponent
{
    public override string GetLoadPath() => "gamemain.ui";
    public override int GetUIOrder() => 12;
    /// <summary>
    /// The view property of GameMainUIComponent casts to this same type, so the two must change
    /// together.
    /// </summary>
    public override Type GetViewType() => typeof(GameMainPanel_UIViewResource);
    public override bool IsPersistent() => true;

    public override void OnActivate()
    {
        AddChild<GameMainInstallUIComponent>();
        AddChild<GameMainLuaModeUIComponent>();
        AddChild<GameMainUpgradeUIComponent>();
        AddChild<GameMainCustomOptionComponent>();
        AddChild<GameMainTouchRippleUIComponent>();
        AddChild<GameMainBuildVersionUIComponent>();
        AddChild<GameMainInternalDamageReplayUIComponent>();
    }
}

/// <summary>A part of the main layer.</summary>
public abstract class GameMainUIComponent : CanvasChildComponent
{
    /// <summary>
    /// Casts on each access instead of storing the result, so it follows RootUI.ViewResource.
    /// Throws if the layer's view is of another type.
    /// </summary>
    protected GameMainPanel_UIViewResource view => (GameMainPanel_UIViewResource)RootUI.ViewResource;
}

public sealed class GameMainPanel_UIViewResource : UIViewResource
{
    /// <summary>
    /// Rows ends in a slash, so a template's name follows directly. PopUp has none, because it is
    /// also the full path of the bar itself; its children add the slash, so the title's path
    /// becomes "#obj_CustomOption/#obj_PopOptionsBar/#txt_PopTitle".
    /// </summary>
    private const string Rows = "#obj_CustomOption/#obj_OptionScrollList/Viewport/Content/", PopUp = "#obj_CustomOption/#obj_PopOptionsBar";

    [At("#txt_BuildVersion")] public TextBlock buildVersion = null!;
    [At("TouchCanvas/#obj_TouchRipple")] public Ripple touchRipple = null!;

    [At("#obj_InternalReplay")] public Control internalReplay = null!;
    [At("#obj_InternalReplay/Title/#txt_DamageType")] public TextBlock damageType = null!;
    [At("#obj_InternalReplay/Title/#txt_CrewCount")] public TextBlock crewCount = null!;
    [At("#obj_InternalReplay/#obj_ReplayCameraModuleRT")] public RenderTextureView replayCameraModuleRT = null!;
    [At("#obj_InternalReplay/Dots/#img_ReplayDotTemplate")] public TemplateSlot replayDotTemplate = null!;
    [At("#obj_InternalReplay/List/#txt_ReplayTemplate")] public TemplateSlot replayTemplate = null!;

    [At("#obj_LuaGameMode")] public Control luaGameMode = null!;
    /// <summary>
    /// Cloned for the rows of luaGameModeScroll. LuaModeCell looks up the parts modeName,
    /// authorName and playBtn in each clone, so the template must keep these names.
    /// </summary>
    [At("#obj_LuaGameMode/#obj_LuaModeTemplate")] public TemplateSlot luaModeTemplate = null!;
    [At("#obj_LuaGameMode/#obj_LuaGameModeScroll")] public VirtualizedList luaGameModeScroll = null!;
    [At("#obj_LuaGameMode/#btn_CloseLuaGameMode")] public Button closeLuaGameMode = null!;

    [At("#obj_UpgradeBar")] public Control upgradeBar = null!;
    /// <summary>
    /// Lies inside upgradeBar, as upgradeInfo does, so hiding the bar hides both whatever their own
    /// visibility.
    /// </summary>
    [At("#obj_UpgradeBar/#obj_UpgradeDownloading")] public Control upgradeDownloading = null!;
    [At("#obj_UpgradeBar/#obj_UpgradeDownloading/#img_UpgradeFill")] public Bar upgradeFill = null!;
    [At("#obj_UpgradeBar/#obj_UpgradeDownloading/#txt_UpgradeProgress")] public TextBlock upgradeProgress = null!;
    [At("#obj_UpgradeBar/#obj_UpgradeInfo")] public Control upgradeInfo = null!;
    [At("#obj_UpgradeBar/#obj_UpgradeInfo/#txt_UpgradeVersion")] public TextBlock upgradeVersion = null!;
    [At("#obj_UpgradeBar/#obj_UpgradeInfo/#btn_DismissUpgrade")] public Button dismissUpgrade = null!;

    [At("#obj_CustomOption")] public Control customOption = null!;
    [At("#obj_CustomOption/#btn_CloseCustomOption")] public Button closeCustomOption = null!;
    [At(Rows + "#obj_TitleTemplate")] public TemplateSlot titleTemplate = null!;
    [At(Rows + "#obj_SettingDropdownTemplate")] public TemplateSlot settingDropdownTemplate = null!;
    [At(Rows + "#obj_SettingSliderTemplate")] public TemplateSlot settingSliderTemplate = null!;
    [At(Rows + "#obj_SettingButtonTemplate")] public TemplateSlot settingButtonTemplate = null!;
    [At(Rows + "#obj_Vector3Template")] public TemplateSlot vector3Template = null!;
    [At(Rows + "#obj_InputFieldTemplate")] public TemplateSlot inputFieldTemplate = null!;
    [At(Rows + "#obj_TextContentTemplate")] public TemplateSlot textContentTemplate = null!;
    [At(Rows + "#obj_StatsTemplate")] public TemplateSlot statsTemplate = null!;
    [At(PopUp)] public Control popOptionsBar = null!;
    [At(PopUp + "/#txt_PopTitle")] public TextBlock popTitle = null!;
    [At(PopUp + "/#btn_PopOptionConfirm")] public Button popOptionConfirm = null!;
    [At(PopUp + "/Scroll View/#obj_OptionTemplate")] public TemplateSlot optionTemplate = null!;
}

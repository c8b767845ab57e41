/*
 * Defines the mode selection screen: its layout file, its order, its binding type and its two
 * children. The cards and the settings work independently, each on its own controls of the
 * binding.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The screen on which the player picks what to play, and by which rules.</summary>
public sealed class ModeSelectXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "modeselect_ui.udoc";
    public override int GetUIOrder() => 10;
    public override Type GetViewType() => typeof(ModeSelectPanel_ViewBinding);

    public override void OnActivate()
    {
        AddChild<ModeSelectCardComponent>();
        AddChild<ModeSelectSettingsComponent>();
    }
}

/// <summary>
/// The class does not fill these fields itself, so they can be used only after the view has been
/// bound.
/// </summary>
public sealed class ModeSelectPanel_ViewBinding : UdocUIViewResource
{
    public Button CloseButton = null!;
    public Button ModuleBasedButton = null!;
    public Button HybridBasedButton = null!;
    public Button HealthBasedButton = null!;
    public TextBlock DamageModeDescLabel = null!;
    public Toggle PresetToggle = null!;
    public TextBlock PresetToggleLabel = null!;
    public Button LuaModesButton = null!;
    public Panel SocialBar = null!;
    public Panel CardGrid = null!;
    public Panel SettingsList = null!;
}

using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The floating panel for cheats and bots, and the log of shots.</summary>
public sealed class PlayFieldPanelCtrl : UIGameComponent
{
    public override string GetLoadPath() => "playfieldpanel_ui.udoc";
    public override int GetUIOrder() => 26;
    public override Type GetViewType() => typeof(PlayFieldPanel_ViewBinding);
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    public override void OnActivate()
    {
        AddChild<PlayFieldPanelComponent>();
        AddChild<PlayFieldBulletLogComponent>();
    }
}

public sealed class PlayFieldPanel_ViewBinding : UdocUIViewResource
{
    public Control Root = null!;
    public Control DragHandle = null!;
    public Button CollapseButton = null!;
    public TextBlock CursorHint = null!;

    // The player's vehicle.
    public Button SwitchVehicleButton = null!;
    public Toggle FastReloadToggle = null!;
    public Toggle InvincibleToggle = null!;
    public Button SupplyButton = null!;
    public Button RepairButton = null!;

    // Bots.
    public Toggle EnemyToggle = null!;
    public Toggle AiAttackToggle = null!;
    public Button BotVehiclePickButton = null!;
    public TextBlock BotVehicleStatusLabel = null!;
    public Button BotVehicleClearButton = null!;
    public Button Count1Button = null!;
    public Button Count3Button = null!;
    public Button Count5Button = null!;
    public Button Count10Button = null!;
    public Button SpawnButton = null!;
    public Button ClearFieldButton = null!;
    public Button FreeEditButton = null!;

    // The log of shots.
    public Toggle BulletLogToggle = null!;
    public Control BulletLogWindow = null!;
    public Button BulletLogClearButton = null!;
    public Button BulletLogCloseButton = null!;
    public VirtualizedList BulletLogList = null!;
}

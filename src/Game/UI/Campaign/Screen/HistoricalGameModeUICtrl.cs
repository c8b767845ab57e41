using Vantrel.Core.GameMode;

namespace Vantrel.Core;

/// <summary>Screen of the campaign editor. During a battle it also opens after the loss of the player's vehicle, to take over another.</summary>
public sealed class HistoricalGameModeUICtrl : WorkshopUICtrl, IHistoricalGameModeScreen
{
    /// <summary>Camera over the map.</summary>
    public FreeCamera? FreeCamera { get; private set; }
    public HistoricalGameMode GameMode { get; private set; } = null!;

    /// <summary>Null while the screen only serves to take over a vehicle.</summary>
    public HistoricalCampaignEditorContext? EditorContext { get; private set; }

    public override string GetLoadPath() => "historicalgamemode_ui.udoc";
    public override int GetUIOrder() => 0;
    public override Type GetViewType() => typeof(HistoricalGameMode_ViewBinding);

    public void ShowEditor(HistoricalGameMode mode, FreeCameraInitSystem camera)
    {
        (GameMode, FreeCamera) = (mode, camera.CameraController);
        InitComponents();
    }

    public void ShowTakeover(HistoricalGameMode mode, FreeCameraInitSystem camera)
    {
        (GameMode, FreeCamera) = (mode, camera.CameraController);
        InitTakeOverComponents();
    }

    public override void OnDeactivate()
    {
        EditorContext?.Dispose();
        base.OnDeactivate();
    }

    /// <summary>Adds the panels. Each is activated as soon as it is added, so the order matters.</summary>
    private void InitComponents()
    {
        EditorContext = new HistoricalCampaignEditorContext(GameMode);
        AddChild<HistoricalCampaignDockUIComponent>();
        AddChild<HistoricalCampaignSceneUIComponent>();
        AddChild<HistoricalCampaignFlowUIComponent>();
        AddChild<HistoricalCampaignSceneInspectorUIComponent>();
        AddChild<HistoricalCampaignReinforcementInspectorUIComponent>();
        AddChild<HistoricalCampaignStageInspectorUIComponent>();
        AddChild<HistoricalCampaignActionInspectorUIComponent>();
        AddChild<HistoricalCampaignInspectorUIComponent>();
        AddChild<HistoricalGameModeMainUIComponent>();
        AddChild<HistoricalGameModeLoadSaveHandler>();
        AddChild<HistoricalCampaignCameraUIComponent>();
    }

    private void InitTakeOverComponents() => AddChild<HistoricalTakeOverUIComponent>();
}

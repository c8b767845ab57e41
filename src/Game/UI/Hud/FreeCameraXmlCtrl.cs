using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Tells the player how to fly the free camera.</summary>
public sealed class FreeCameraXmlCtrl : UIGameComponent
{
    public override string GetLoadPath() => "freecamerapanel_ui.udoc";
    public override int GetUIOrder() => 1;
    public override Type GetViewType() => typeof(FreeCameraPanel_ViewBinding);
    public override bool IsRecycle() => true;
    public override UiBand? GetPanelSettings() => UiBand.Battle;

    /// <summary>The player may have chosen other keys since the last time.</summary>
    public override void OnShown()
    {
        base.OnShown();
        var view = (FreeCameraPanel_ViewBinding)ViewResource;
        InputActionManager actions = InputActionManager.Instance;
        Show(view.MoveKey, actions.gameControl.FreeCamera.Move);
        Show(view.HeightKey, actions.gameControl.FreeCamera.ChangeHeight);
        Show(view.FastKey, actions.menuControl.Menu.LeftShift);
        Show(view.LookKey, actions.gameControl.Ground.LockTurret);
    }

    /// <summary>What the device in the player's hands cannot do is not mentioned.</summary>
    private static void Show(TextBlock key, InputAction action)
    {
        key.Text = action.GetCertainDisplayString();
        ((Control)key.Parent!).IsVisible = key.Text.Length > 0;
    }
}

public sealed class FreeCameraPanel_ViewBinding : UdocUIViewResource
{
    public TextBlock MoveKey = null!;
    public TextBlock HeightKey = null!;
    public TextBlock FastKey = null!;
    public TextBlock LookKey = null!;
}

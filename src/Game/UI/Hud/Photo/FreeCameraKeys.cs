using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The line that tells how to fly a free camera.</summary>
public static class FreeCameraKeys
{
    /// <summary>Writes the player's present keys into a clone of the shared template "FreeCameraKeys".</summary>
    public static void Write(Control line)
    {
        InputActionManager actions = InputActionManager.Instance;
        Show("move-key", actions.gameControl.FreeCamera.Move);
        Show("height-key", actions.gameControl.FreeCamera.ChangeHeight);
        Show("fast-key", actions.menuControl.Menu.LeftShift);
        Show("look-key", actions.gameControl.Ground.LockTurret);

        // What the device in the player's hands cannot do is not mentioned.
        void Show(string name, InputAction action)
        {
            TextBlock key = UDocUIUtil.FindElement<TextBlock>(line, name)!;
            key.Text = action.GetCertainDisplayString();
            ((Control)key.Parent!).IsVisible = key.Text.Length > 0;
        }
    }
}

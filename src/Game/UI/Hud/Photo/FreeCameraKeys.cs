using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The line that tells how to fly a free camera.</summary>
public static class FreeCameraKeys
{
    /// <summary>Writes the player's present keys into a clone of the shared template "FreeCameraKeys".</summary>
    public static void Write(Control line)
    {
        InputActionManager actions = InputActionManager.Instance;
        GameControl keys = actions.gameControl;
        string move = keys.FreeCamera.Move.GetCertainDisplayString(), look = keys.Ground.LockTurret.GetCertainDisplayString();
        if (actions.IsGamePadConnected())
        {
            // The button only holds the view; a stick turns it. In photo mode the other stick leads the pointer until then.
            if (ViewSessionService.IsActive(EViewSessionKind.Photo))
                move = $"{look} + {move}";
            look = $"{look} + {keys.Ground.CameraMove.GetCertainDisplayString()}";
        }

        Show("move-key", move);
        Show("height-key", keys.FreeCamera.ChangeHeight.GetCertainDisplayString());
        Show("fast-key", actions.menuControl.Menu.LeftShift.GetCertainDisplayString());
        Show("look-key", look);

        // What the device in the player's hands cannot do is not mentioned.
        void Show(string name, string text)
        {
            TextBlock key = UDocUIUtil.FindElement<TextBlock>(line, name)!;
            key.Text = text;
            ((Control)key.Parent!).IsVisible = text.Length > 0;
        }
    }
}

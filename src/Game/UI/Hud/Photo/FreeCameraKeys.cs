using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Line with the key hints for a free camera.</summary>
public static class FreeCameraKeys
{
    /// <summary>Shows the current keys in a clone of the shared template "FreeCameraKeys", and keeps them up to date.</summary>
    public static void Show(Control line) => KeyPrompts.Bind(line, () => Write(line));

    private static void Write(Control line)
    {
        InputActionManager actions = InputActionManager.Instance;
        GameControl keys = actions.gameControl;
        string move = keys.FreeCamera.Move.GetCertainDisplayString(), look = keys.Ground.LockTurret.GetCertainDisplayString();
        if (actions.IsGamePadInHand.Get())
        {
            // On a gamepad, one stick turns the view while a button is held. In photo mode, the other
            // stick also needs the button to move the camera; without the button, it moves the pointer.
            if (ViewSessionService.IsActive(EViewSessionKind.Photo))
                move = $"{look} + {move}";
            look = $"{look} + {keys.Ground.CameraMove.GetCertainDisplayString()}";
        }

        ShowKey("move-key", move);
        ShowKey("height-key", keys.FreeCamera.ChangeHeight.GetCertainDisplayString());
        ShowKey("fast-key", actions.menuControl.Menu.LeftShift.GetCertainDisplayString());
        ShowKey("look-key", look);

        // Hide actions that the current device does not have.
        void ShowKey(string name, string text)
        {
            TextBlock key = line.Part<TextBlock>(name);
            key.Text = text;
            ((Control)key.Parent!).IsVisible = text.Length > 0;
        }
    }
}

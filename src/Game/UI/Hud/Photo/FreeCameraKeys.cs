using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>The line that tells how to fly a free camera.</summary>
public static class FreeCameraKeys
{
    /// <summary>Keeps the player's present keys in a clone of the shared template "FreeCameraKeys".</summary>
    public static void Show(Control line) => KeyPrompts.Bind(line, () => Write(line));

    private static void Write(Control line)
    {
        InputActionManager actions = InputActionManager.Instance;
        GameControl keys = actions.gameControl;
        string move = keys.FreeCamera.Move.GetCertainDisplayString(), look = keys.Ground.LockTurret.GetCertainDisplayString();
        if (actions.IsGamePadInHand.Get())
        {
            // The button only holds the view; a stick turns it. In photo mode the other stick leads the pointer until then.
            if (ViewSessionService.IsActive(EViewSessionKind.Photo))
                move = $"{look} + {move}";
            look = $"{look} + {keys.Ground.CameraMove.GetCertainDisplayString()}";
        }

        ShowKey("move-key", move);
        ShowKey("height-key", keys.FreeCamera.ChangeHeight.GetCertainDisplayString());
        ShowKey("fast-key", actions.menuControl.Menu.LeftShift.GetCertainDisplayString());
        ShowKey("look-key", look);

        // What the device in the player's hands cannot do is not mentioned.
        void ShowKey(string name, string text)
        {
            TextBlock key = line.Part<TextBlock>(name);
            key.Text = text;
            ((Control)key.Parent!).IsVisible = text.Length > 0;
        }
    }
}

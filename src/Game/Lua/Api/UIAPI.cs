using Avalonia.Controls;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Screens, questions to the player, and elements of scripts.</summary>
[LuaApi]
public static class UIAPI
{
    /// <summary>Opens a screen, such as UIEnum.GARAGE_CONFIG_UI.</summary>
    public static void ShowUI(int index) => UIManager.Instance.ShowUI((UIEnum)index);

    /// <summary>Closes a screen, such as UIEnum.GARAGE_CONFIG_UI.</summary>
    public static void RemoveUI(int index) => UIManager.Instance.RemoveUI((UIEnum)index);

    /// <summary>Shows a message that the player can confirm or, with a cancel button, reject.</summary>
    /// <param name="message">The text, as it stands.</param>
    /// <param name="hasCancel">Whether there is a cancel button.</param>
    /// <param name="callback">Gets true if the player has confirmed.</param>
    public static void ShowPopup(string message, bool hasCancel, UIAPIDelegate.OnPopupClick? callback) =>
        GameDialog.ShowConfirm(message, callback is null ? null : isConfirmed => callback(isConfirmed), hasCancel);

    /// <summary>Makes a pool of copies of a template on the script's own canvas, for lists and marks.</summary>
    /// <param name="canvas">An object with a canvas, as AssetAPI makes them.</param>
    /// <param name="prototype">Name of the template on the canvas.</param>
    public static UIPoolComponent GetUIPool(SceneObject canvas, string prototype)
    {
        Control root = canvas.GetBelow<UiCanvas>()?.Root ?? throw new ArgumentException($"'{canvas.Name}' has no canvas.");
        TemplateSlot slot = UDocUIUtil.FindElement<TemplateSlot>(root, prototype) ?? throw new ArgumentException($"'{canvas.Name}' has no template '{prototype}'.");
        var pool = new UIPoolComponent(slot);
        LuaOwner.RegisterCleanup(pool, pool.Dispose);
        return pool;
    }

    /// <summary>Sets the text of an element, or of the element with this name inside it.</summary>
    public static void SetText(Control element, string name, string text)
    {
        if ((element as TextBlock ?? UDocUIUtil.FindElement<TextBlock>(element, name)) is { } label)
            label.Text = text;
    }

    /// <summary>Moves an element to a position from CameraAPI.GetPanelPosition.</summary>
    public static void SetPosition(Control element, Vector2 place)
    {
        Canvas.SetLeft(element, place.X);
        Canvas.SetTop(element, place.Y);
    }
}

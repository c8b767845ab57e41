using Avalonia.Controls;
using Vantrel.Core.Delegate;

namespace Vantrel.Core;

/// <summary>Screens, questions to the player, and elements of scripts.</summary>
[LuaApi]
public static class UIAPI
{
    /// <summary>Opens a canvas screen by its number, as UIEnum has them.</summary>
    public static void ShowUI(int index) => UIManager.Instance.ShowUI((UIEnum)index);

    /// <summary>Closes a canvas screen by its number.</summary>
    public static void RemoveUI(int index) => UIManager.Instance.RemoveUI((UIEnum)index);

    /// <summary>Asks the player for yes or no, or only for a "yes, I have read it".</summary>
    /// <param name="message">The text, as it stands.</param>
    /// <param name="hasCancel">Shows a cancel button.</param>
    /// <param name="callback">Gets true if the player has confirmed.</param>
    public static void ShowPopup(string message, bool hasCancel, UIAPIDelegate.OnPopupClick? callback) =>
        GameDialog.ShowConfirm(message, callback is null ? null : isConfirmed => callback(isConfirmed), hasCancel);

    /// <summary>Clones of a prototype on a canvas that the script has, for lists and marks.</summary>
    /// <param name="canvas">An object with a canvas, as AssetAPI makes them.</param>
    /// <param name="prototype">The name of the template on it.</param>
    public static UIPoolComponent GetUIPool(SceneObject canvas, string prototype)
    {
        Control root = canvas.GetBelow<UiCanvas>()?.Root ?? throw new ArgumentException($"'{canvas.Name}' has no canvas.");
        TemplateSlot slot = UDocUIUtil.FindElement<TemplateSlot>(root, prototype) ?? throw new ArgumentException($"'{canvas.Name}' has no template '{prototype}'.");
        var pool = new UIPoolComponent(slot);
        LuaOwner.RegisterCleanup(pool, pool.Dispose);
        return pool;
    }

    /// <summary>Writes on an element, or on the one of this name within it.</summary>
    public static void SetText(Control element, string name, string text)
    {
        if ((element as TextBlock ?? UDocUIUtil.FindElement<TextBlock>(element, name)) is { } label)
            label.Text = text;
    }

    /// <summary>Puts an element to a place that CameraAPI.GetPanelPosition gave.</summary>
    public static void SetPosition(Control element, Vector2 place)
    {
        Canvas.SetLeft(element, place.X);
        Canvas.SetTop(element, place.Y);
    }
}

using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>A bar with a button for every key that a mod listens to. It can be dragged, and stays where it was left.</summary>
public sealed class GameMainOverlayInputKeyComponent : GameMainOverlayComponent
{
    private const string SaveGroup = "InputKeyBar";
    private const double EdgeMargin = 8;

    private readonly List<Control> _buttons = [];
    private TemplateSlot _itemTemplate = null!;
    private FloatingPanelDragHelper _drag = null!;

    public override void OnActivate()
    {
        _itemTemplate = RootUI.GetTemplate("tpl-input-key-item")!;
        _drag = new FloatingPanelDragHelper(SaveGroup, view.InputKeyBar, view.InputKeyBar, (Control)view.InputKeyBar.Parent!, EdgeMargin);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Hear(() => InputAPI.RegisterAddKeyInput(OnKeyAdded), () => InputAPI.UnregisterAddKeyInput(OnKeyAdded));
        Hear(() => InputAPI.RegisterRemoveKeyInput(OnKeyRemoved), () => InputAPI.UnregisterRemoveKeyInput(OnKeyRemoved));
        Hear(_drag.Register, _drag.Unregister);
    }

    public override void BindL10n() => Refresh();

    private void OnKeyAdded(string actionName, string keyCode) => Refresh();
    private void OnKeyRemoved(string actionName) => Refresh();

    private void Refresh()
    {
        foreach (Control button in _buttons)
            view.InputKeyContainer.Children.Remove(button);
        _buttons.Clear();

        IReadOnlyDictionary<string, InputAPICache> keys = InputAPI.GetBindings();
        view.InputKeyBar.IsVisible = keys.Count > 0;
        foreach ((string actionName, InputAPICache key) in keys)
        {
            Control button = _itemTemplate.CloneInto(view.InputKeyContainer);
            UDocUIUtil.FindElement<TextBlock>(button, "gmo-key-label")!.Text = LocalizationManager.Get(actionName);
            Hook(button, key);
            _buttons.Add(button);
        }
    }

    /// <summary>A button does what its key does: something at the press, something else at the release.</summary>
    private static void Hook(Control button, InputAPICache key)
    {
        bool isDown = false;
        button.AddHandler(InputElement.PointerPressedEvent, (_, _) =>
        {
            isDown = true;
            key.KeyPerformed?.Invoke(default);
        }, RoutingStrategies.Tunnel);
        button.AddHandler(InputElement.PointerReleasedEvent, (_, _) => Release(), RoutingStrategies.Tunnel);
        button.PointerCaptureLost += (_, _) => Release();

        void Release()
        {
            if (!isDown)
                return;
            isDown = false;
            key.KeyCanceled?.Invoke(default);
        }
    }
}

using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Panel that opens above the others of its screen, and closes with the back key.</summary>
public sealed class EditorDialog
{
    private static readonly HashSet<EditorDialog> OpenDialogs = [];

    /// <summary>Screens that can open above an editor, and return to the editor when they are closed.</summary>
    private static readonly UDocUIEnum[] Forms = [UDocUIEnum.BATTLE_CONFIG, UDocUIEnum.UGC_PANEL, UDocUIEnum.SOCIAL_PANEL];

    private readonly Control _element;
    private TextField? _field;

    /// <param name="element">Must be hidden in the markup.</param>
    /// <param name="cancel">What the back key does, if that is more than closing.</param>
    public EditorDialog(Control element, Action? cancel = null)
    {
        _element = element;
        cancel ??= Close;
        element.ClosesOnBack(cancel);
        element.KeyDown += (_, e) =>
        {
            if (e.Key == Avalonia.Input.Key.Escape && _field is { IsKeyboardFocusWithin: true })
                cancel();
        };
    }

    /// <summary>If true, a dialog, list, form or the battle menu covers the editor, and the editor's key bindings are off.</summary>
    public static bool IsEditorCovered => OpenDialogs.Count > 0 || GameDialog.IsAsking || GameModeMenuXmlComponent.IsMenuOpen
        || GameMainLoadSaveUIComponent.LoadVisibility.Get() || GameMainLoadSaveUIComponent.SaveVisibility.Get()
        || UDocUIManager.IsValid && Array.Exists(Forms, UDocUIManager.Instance.IsUIShown)
        || UIManager.IsValid && UIManager.Instance.IsUIShown(UIEnum.BANPICK_UI);

    /// <param name="field">Receives the keyboard focus.</param>
    public void Open(TextField? field = null)
    {
        SetOpen(true);
        _field = field;
        field?.Focus();
        field?.SelectAll();
    }

    public void Close() => SetOpen(false);

    private void SetOpen(bool isOpen)
    {
        UDocUIUtil.SetVisible(_element, isOpen);
        if (isOpen)
            OpenDialogs.Add(this);
        else
            OpenDialogs.Remove(this);
    }
}

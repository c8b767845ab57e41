using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A part of an editor's screen that opens above the others. The back key closes it.</summary>
public sealed class EditorDialog
{
    private static readonly HashSet<EditorDialog> OpenDialogs = [];

    private readonly Control _element;

    /// <param name="element">Hidden by its markup at first.</param>
    /// <param name="cancel">What the back key does, if that is more than closing.</param>
    public EditorDialog(Control element, Action? cancel = null)
    {
        _element = element;
        element.ClosesOnBack(cancel ?? Close);
    }

    /// <summary>One of these, a question, a list of saved files or a form lies above the editor. Its keys rest then.</summary>
    public static bool IsEditorCovered => OpenDialogs.Count > 0 || GameDialog.IsAsking
        || GameMainLoadSaveUIComponent.LoadVisibility.Get() || GameMainLoadSaveUIComponent.SaveVisibility.Get()
        || UDocUIManager.IsValid && UDocUIManager.Instance.IsUIShown(UDocUIEnum.BATTLE_CONFIG);

    /// <param name="field">What the player types goes there.</param>
    public void Open(TextField? field = null)
    {
        SetOpen(true);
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

using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A part of an editor's screen that opens above the others. The back key closes it.</summary>
public sealed class EditorDialog
{
    private readonly Control _element;
    private readonly BackKeyCloser _backKey;

    /// <param name="element">Hidden by its markup at first.</param>
    /// <param name="cancel">What the back key does, if that is more than closing.</param>
    public EditorDialog(Control element, Action? cancel = null)
    {
        _element = element;
        _backKey = new BackKeyCloser(cancel ?? Close);
    }

    public bool IsOpen => _backKey.IsOpen;

    public void Open() => SetOpen(true);
    public void Close() => SetOpen(false);

    private void SetOpen(bool isOpen)
    {
        UDocUIUtil.SetVisible(_element, isOpen);
        _backKey.IsOpen = isOpen;
    }
}

using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A page of the settings. It is filled when it is first shown, and again in another language.</summary>
public abstract class GameSettingXmlComponent : UIChildComponent<GameSettingXmlCtrl, SettingPanel_ViewBinding>
{
    private SettingRows? _rows;

    /// <summary>Holds its rows.</summary>
    protected abstract Panel Content { get; }

    public void SetShown(bool isShown)
    {
        Content.IsVisible = isShown;
        if (isShown && _rows is null)
            Fill();
        else if (isShown)
            _rows!.Refresh();
    }

    public override void BindL10n() => Invalidate();

    protected abstract void AddRows(SettingRows rows);

    /// <summary>Makes the changed settings hold.</summary>
    protected virtual void Apply() { }

    /// <summary>Other rows are due, or other words: now, or when the page is next shown.</summary>
    protected void Invalidate()
    {
        _rows = null;
        if (Content.IsVisible)
            Fill();
    }

    /// <summary>Writes the page anew.</summary>
    protected void Fill()
    {
        Content.Children.Clear();
        AddRows(_rows = new SettingRows(Content, Apply));
    }
}

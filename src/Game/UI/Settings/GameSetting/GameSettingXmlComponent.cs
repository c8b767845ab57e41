using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>A page of the settings, filled when it is first shown.</summary>
public abstract class GameSettingXmlComponent : UIChildComponent<GameSettingXmlCtrl, SettingPanel_ViewBinding>
{
    private SettingRows? _rows;

    /// <summary>Parent of the rows.</summary>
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

    /// <summary>Applies the changed settings.</summary>
    protected virtual void Apply() { }

    /// <summary>Rebuilds the page, now or when it is next shown.</summary>
    protected void Invalidate()
    {
        _rows = null;
        if (Content.IsVisible)
            Fill();
    }

    /// <summary>Rebuilds the page.</summary>
    protected void Fill()
    {
        Content.Children.Clear();
        AddRows(_rows = new SettingRows(Content, Apply));
    }
}

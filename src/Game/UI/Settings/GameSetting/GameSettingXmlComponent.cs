namespace Vantrel.Core;

/// <summary>A page of the settings. It is filled each time it is shown.</summary>
public abstract class GameSettingXmlComponent : UIChildComponent
{
    protected SettingPanel_ViewBinding View => (SettingPanel_ViewBinding)RootUI.ViewResource;

    public bool IsShown { get; set; }

    public override void BindL10n()
    {
        if (IsShown)
            Fill();
    }

    /// <summary>Writes the page anew, also when a change makes rows come or go.</summary>
    public void Fill()
    {
        View.Content.Children.Clear();
        AddRows(new SettingRows(View.Content, Save));
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        IsShown = false;
    }

    protected abstract void AddRows(SettingRows rows);

    /// <summary>Makes the changed settings hold.</summary>
    protected virtual void Apply() { }

    private void Save()
    {
        Apply();
        CommonDataManager.Instance.SaveStorage();
    }
}

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>A panel without elements of its own: it borrows the form in which battles are set up.</summary>
public abstract class VehicleWorkshopFormUIComponent : VehicleWorkshopUIComponent
{
    private BattleConfigCtrl? _configCtrl;

    /// <summary>A text key.</summary>
    protected abstract string Title { get; }

    public override void OnDeactivate()
    {
        Close();
        base.OnDeactivate();
    }

    /// <summary>Builds the rows again: some of them come and go with others.</summary>
    public void RefreshOptions()
    {
        if (_configCtrl is not { } form)
            return;

        form.ClearOptions();
        BuildOptions(form);
    }

    protected abstract void BuildOptions(BattleConfigCtrl form);

    protected void Open() => UDocUIManager.Instance.ShowGameComponentUI<BattleConfigCtrl>(UDocUIEnum.BATTLE_CONFIG, form =>
    {
        _configCtrl = form;
        form.SetTitle(Title);
        form.OnExitClicked = Close;
        form.SetConfirmVisible(false);
        RefreshOptions();
    });

    /// <summary>Leaves the form open if another panel has taken it over.</summary>
    protected void Close()
    {
        if (_configCtrl is not { } form)
            return;

        _configCtrl = null;
        if (form.OnExitClicked != Close)
            return;

        form.OnExitClicked = null;
        UDocUIManager.Instance.RemoveUI(UDocUIEnum.BATTLE_CONFIG);
    }
}

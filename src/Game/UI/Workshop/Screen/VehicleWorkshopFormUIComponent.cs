namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Panel that shows its options in the battle configuration form.</summary>
public abstract class VehicleWorkshopFormUIComponent : VehicleWorkshopUIComponent
{
    private BattleConfigCtrl? _configCtrl;

    /// <summary>Text key of the title.</summary>
    protected abstract string Title { get; }

    public override void OnDeactivate()
    {
        Close();
        base.OnDeactivate();
    }

    /// <summary>Rebuilds the rows, as some depend on others.</summary>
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

    /// <summary>Closes the form, unless another panel has taken it over.</summary>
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

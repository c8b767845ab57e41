using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Side panel with all vehicles, as an alternative to the narrow strip. Opened by the strip's vehicle count.</summary>
public sealed class GarageVehicleListXmlComponent : GarageXmlComponent, ISelectedVehicleProvider
{
    /// <summary>Null while the panel is closed.</summary>
    public VehicleListManager? List { get; private set; }

    public string GetSelectedVehicleGuid() => GarageManager.Instance.TryGetSelectedVehicle(out VehicleInfo? vehicle) ? vehicle.GetLoadGUID() : "";

    public override void OnActivate() => view.VehicleListButton.Click += (_, _) =>
    {
        if (List is null)
            Open();
        else
            Close();
    };

    /// <summary>Refreshes the list, as the fields above it contain translated texts.</summary>
    public override void BindL10n() => OnVehicleListChanged();

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(GarageManager.Instance.OnVehicleLoaded, OnVehicleLoaded);
        Listen(GarageManager.Instance.OnVehicleListChanged, OnVehicleListChanged);
    }

    public override void RemoveListeners()
    {
        Release();
        base.RemoveListeners();
    }

    private void OnVehicleLoaded() => List?.RefreshSelection();
    private void OnVehicleListChanged() => List?.RefreshVehicleList(GarageManager.Instance.GetVehicleList());

    private void Open()
    {
        Control panel = ctrl.GetTemplate("tpl-vehicle-list")!.CloneInto(view.VehicleListHost);
        panel.Part<Button>("close-btn").Click += (_, _) => Close();
        List = new VehicleListManager(panel);
        List.Init(this);
        List.OnVehicleClicked += GarageManager.Instance.LoadVehicle;
        OnVehicleListChanged();
        List.JumpTo(GetSelectedVehicleGuid());
    }

    /// <summary>
    /// Closes the panel and refreshes the strip, where newly added vehicles would otherwise appear some seconds later.
    /// </summary>
    private void Close()
    {
        Release();
        Entity.Get<GarageVehicleXmlComponent>()!.RefreshAfterOverrideChanged();
    }

    private void Release()
    {
        List?.Dispose();
        List = null;
        view.VehicleListHost.Children.Clear();
    }
}

/*
 * Shows the triangle, material and rigid counts of each newly loaded vehicle, which
 * VehiclePerformanceManager supplies.
 */
using System.Globalization;

namespace Vantrel.Core;

/// <summary>Shows how complex a vehicle's model is.</summary>
public sealed class GarageVehiclePerfXmlComponent : GarageXmlComponent
{
    public override void BindL10n() => view.PerfTitleLabel.Text = LocalizationManager.Get("VehiclePerformanceStat");

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(GarageManager.Instance.OnVehicleLoaded, OnVehicleLoaded);
    }

    private void OnVehicleLoaded()
    {
        // Without a vehicle the previous numbers stay.
        if (GarageManager.Instance.GetVehicle() is not { } vehicle)
            return;

        VehiclePerformance counts = VehiclePerformanceManager.Instance.GetVehiclePerformance(vehicle);
        // Shown in thousands with at most one decimal: 12345 becomes 12.3k. The invariant culture
        // keeps the point as decimal separator in each language.
        view.TriangleLabel.Text = (counts.triangleCount / 1000f).ToString("0.#", CultureInfo.InvariantCulture) + "k";
        view.MaterialLabel.Text = counts.materialCount.ToString(CultureInfo.InvariantCulture);
        view.RigidLabel.Text = (counts.hitBoxCount + counts.moduleCount).ToString(CultureInfo.InvariantCulture);
    }
}

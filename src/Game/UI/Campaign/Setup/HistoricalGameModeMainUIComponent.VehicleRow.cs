using System.Globalization;
using Avalonia.Controls;
using Vantrel.Core.GameMode;
using HistoricalPreset = Vantrel.Core.CommonData.HistoricalPreset;

namespace Vantrel.Core;

public sealed partial class HistoricalGameModeMainUIComponent
{
    /// <summary>An entry of the first forces. The row is used again for others.</summary>
    public sealed class VehicleRow
    {
        private readonly Icon _thumb;
        private readonly TextBlock _name, _count;
        private HistoricalInitialForceVehicleBinding _binding = null!;
        private string? _loadedGuid;

        public VehicleRow(Control row)
        {
            _thumb = Find<Icon>("thumb");
            (_name, _count) = (Find<TextBlock>("name"), Find<TextBlock>("Count"));
            Find<Button>("CountMinus").Click += (_, _) => _binding.DecreaseCount();
            Find<Button>("CountPlus").Click += (_, _) => _binding.IncreaseCount();
            Find<Button>("Switch").Click += (_, _) => _binding.SwitchTeam();
            Find<Button>("Delete").Click += (_, _) => _binding.Delete();

            T Find<T>(string name) where T : Control => UDocUIUtil.FindElement<T>(row, name)!;
        }

        /// <param name="order">Pictures with a lower one load first.</param>
        public void Bind(HistoricalGameMode gameMode, HistoricalPreset.VehiclePreset entry, VehicleInfo vehicle, VehicleThumbnailBinder thumbs, int order)
        {
            _binding = new HistoricalInitialForceVehicleBinding(gameMode, entry);
            _name.Text = vehicle.GetDisplayName();
            _count.Text = $"x{entry.count.ToString(CultureInfo.InvariantCulture)}";
            if (_loadedGuid == entry.vehicleGuid)
                return;

            _loadedGuid = entry.vehicleGuid;
            thumbs.Load(_thumb, vehicle, order);
        }
    }
}

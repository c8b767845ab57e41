/*
 * Shows one vehicle entry with its name, count and thumbnail, and turns clicks on its buttons into
 * edits of that entry. The constructor looks up the controls and attaches the handlers once, while
 * Bind can be called again and again to point the same row at another entry. The handlers read the
 * current binding at the time of the click, so Bind must run before the row can be clicked.
 */
using System.Globalization;
using Avalonia.Controls;
using Vantrel.Core.GameMode;
using HistoricalPreset = Vantrel.Core.CommonData.HistoricalPreset;

namespace Vantrel.Core;

public sealed partial class HistoricalGameModeMainUIComponent
{
    /// <summary>Recycled row for a vehicle of the initial forces.</summary>
    public sealed class VehicleRow
    {
        private readonly Icon _thumb;
        private readonly TextBlock _name, _count;
        private HistoricalInitialForceVehicleBinding _binding = null!;
        /// <summary>
        /// Guid whose thumbnail was last requested for this row; null until the first Bind.
        /// </summary>
        private string? _loadedGuid;

        public VehicleRow(Control row)
        {
            _thumb = row.Part<Icon>("thumb");
            (_name, _count) = (row.Part<TextBlock>("name"), row.Part<TextBlock>("Count"));
            row.Part<Button>("CountMinus").Click += (_, _) => _binding.DecreaseCount();
            row.Part<Button>("CountPlus").Click += (_, _) => _binding.IncreaseCount();
            row.Part<Button>("Switch").Click += (_, _) => _binding.SwitchTeam();
            row.Part<Button>("Delete").Click += (_, _) => _binding.Delete();
        }

        /// <param name="order">Loading priority of the thumbnail: lower ones load first.</param>
        public void Bind(HistoricalGameMode gameMode, HistoricalPreset.VehiclePreset entry, VehicleInfo? vehicle, VehicleThumbnailBinder thumbs, int order)
        {
            _binding = new HistoricalInitialForceVehicleBinding(gameMode, entry);
            _name.Text = vehicle?.GetDisplayName() ?? entry.vehicleGuid;
            _count.Text = $"x{entry.count.ToString(CultureInfo.InvariantCulture)}";
            // Name and count are already updated here. Only the thumbnail request is skipped, so
            // changing a count from 3 to 4 does not load the same picture again.
            if (_loadedGuid == entry.vehicleGuid)
                return;

            _loadedGuid = entry.vehicleGuid;
            thumbs.Load(_thumb, vehicle, order);
        }
    }
}

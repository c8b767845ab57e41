namespace Vantrel.Core.GameMode;

// What the player chooses before the run. None of it is kept.
public sealed partial class RoguelikeGameMode
{
    private const string WaveCountRegion = "wave-count", VehicleRegion = "selected-vehicle";
    private const int FewestWaves = 5, MostWaves = 50;

    private readonly ClientUserVehicleQueue _vehicleQueue = new() { guid = "roguelike", queueName = "Roguelike" };
    private RoguelikeDifficulty _difficulty = RoguelikeDifficulty.Normal;
    private int _configuredWaveCount = 15;
    private VehicleInfo? _selectedVehicleInfo;
    private MapData? _selectedMap;

    public bool IsEndless { get; private set; }

    private bool IsAtSea => _selectedVehicleInfo?.GetPreferSpawnPointType() == ESpawnPointType.OnWater;

    /// <summary>A boat needs a map with a sea.</summary>
    private bool CanBegin => IsDIYMode || _selectedVehicleInfo is not null && (!IsAtSea || _selectedMap?.GetMapSupportVehicleTypes().Contains(EMapSupportVehicleType.Ship) == true);

    private static bool IsForLand(VehicleInfo vehicle) => vehicle.type == VehicleInfo.Type.Ground && vehicle.GetPreferSpawnPointType() != ESpawnPointType.OnWater;

    private void BuildConfigOptions(BattleConfigCtrl ctrl)
    {
        _selectedVehicleInfo = PlayerGameData.SelectedVehicleInfo is { } inGarage && IsForLand(inGarage)
            ? inGarage
            : VehicleInfoManager.Instance.GetFilteredVehicles(VehicleInfoManager.DefaultMinRank, VehicleInfoManager.DefaultMaxRank).Find(static vehicle => IsForLand(vehicle) && !vehicle.isArtillery);

        ctrl.AddSection("Battle");
        ctrl.AddOptionToggle("Roguelike_Difficulty", [.. Enum.GetNames<RoguelikeDifficulty>().Select(static name => $"Roguelike_{name}")], (int)_difficulty,
            index => _difficulty = (RoguelikeDifficulty)index);
        ctrl.AddToggle("Infinite", IsEndless, isOn =>
        {
            IsEndless = isOn;
            ctrl.InvalidateRegion(WaveCountRegion);
        });
        ctrl.BuildRegion(WaveCountRegion, () =>
        {
            if (!IsEndless)
                ctrl.AddSlider("Roguelike_WaveCount", _configuredWaveCount, FewestWaves, MostWaves, wholeNumbers: true, value => _configuredWaveCount = (int)value);
        });

        ctrl.AddOptionToggle("Roguelike_GrowthPath", ["Roguelike_NormalVehicle", "Roguelike_DIYLevel"], (int)_diySystem.GrowthPath, index =>
        {
            _diySystem.SetGrowthPath((RoguelikeGrowthPath)index);
            ctrl.InvalidateRegion(VehicleRegion);
        });
        ctrl.BuildRegion(VehicleRegion, () =>
        {
            if (IsDIYMode)
            {
                ctrl.AddSlider("Rank", _diySystem.BaseRank, RoguelikeDIYSystem.LowestRank, RoguelikeDIYSystem.HighestRank, wholeNumbers: true, value => _diySystem.SetBaseRank((int)value));
                ctrl.SetConfirmEnabled(true);
                return;
            }

            ctrl.AddButton("OwnVehicle", "SwitchVehicle", () => PickVehicle(ctrl));
            if (_selectedVehicleInfo is { } vehicle)
                ctrl.AddStats("VehicleName", $"{vehicle.GetDisplayRank()}  {vehicle.GetDisplayName()}");
            if (_selectedVehicleInfo is not null && _selectedMap is not null && !CanBegin)
                ctrl.AddText("Roguelike_NeedsSea");
            ctrl.SetConfirmEnabled(CanBegin);
        });

        AddMapSection(ctrl, _selectedMap, map =>
        {
            _selectedMap = map;
            ctrl.InvalidateRegion(VehicleRegion);
        }, MapData.Mode.InfiniteMode);
        ctrl.AddWeatherSection();
    }

    private void PickVehicle(BattleConfigCtrl ctrl)
    {
        VehiclePickerComponent picker = ctrl.VehiclePicker;
        _vehicleQueue.vehicleGuids = _selectedVehicleInfo is null ? [] : [_selectedVehicleInfo.GetLoadGUID()];
        picker.Initialize(_vehicleQueue, onDone: null, maxVehicles: 1);
        picker.VehicleTypeFilter = VehicleInfo.Type.Ground;
        picker.OnVehicleSelected = vehicle =>
        {
            _selectedVehicleInfo = vehicle;
            ctrl.InvalidateRegion(VehicleRegion);
            picker.Hide();
        };
        picker.Show();
    }
}

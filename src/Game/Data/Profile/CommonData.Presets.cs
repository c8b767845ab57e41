using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

// Presets of the player, and custom values.
public sealed partial class CommonData
{
    /// <summary>A saved list of vehicles that bots must not use.</summary>
    public sealed class BanPickSaveInfo
    {
        public string bpName = "";
        public string[] banPickList = [];
    }

    /// <summary>A garage that the player has set up, with the positions of its vehicles.</summary>
    public sealed class GarageMapInfo
    {
        public string mapGuid = "";

        /// <summary>Whether the positions below replace the map's own.</summary>
        public bool isOverridePosition;
        public Vector3 groundStartPosition;
        public Vector3 groundStartEulerAngles;
        public Vector3 navalStartPosition;
        public Vector3 navalStartEulerAngles;
        public Vector3 airStartPosition;
        public Vector3 airStartEulerAngles;
        public bool isSelected;

        /// <summary>Whether the vehicles sink onto the ground, instead of staying at their height.</summary>
        public bool isPhysics;
    }

    /// <summary>A preset of the commander mode.</summary>
    public sealed class CommanderPreset
    {
        public string presetName = "";
        public string mapGuid = "";
        public List<PreviewInfo> previewInfos = [];

        /// <summary>True if the preset was saved automatically when a battle began. The next battle on the map replaces it.</summary>
        public bool isDraft;

        public sealed class PreviewInfo
        {
            public string vehicleGuid = "";
            public TeamManager.Team ownerTeam;
            public Vector3 position;
            public Vector3 eulerAngles;
        }
    }

    /// <summary>A campaign with its initial forces.</summary>
    public sealed class HistoricalPreset
    {
        public string presetName = "";
        public CampaignDocument campaign = new();
        public List<VehiclePreset> vehiclePresets = [];

        /// <summary>The player's side. Null for red.</summary>
        [LeftOutIfNull]
        public TeamManager.Team? playerTeam;

        /// <summary>The game's own texts as they were last translated. Texts that differ from them are the player's.</summary>
        [LeftOutIfNull]
        public List<GivenText>? givenTexts;

        public sealed class GivenText
        {
            public string key = "", text = "";
        }

        public sealed class VehiclePreset
        {
            /// <summary>The vehicle's load GUID.</summary>
            public string vehicleGuid = "";
            public TeamManager.Team ownerTeam;
            public int count;
        }
    }

    /// <summary>A value that screens and scripts store under a group and a key. Each type has its own list.</summary>
    public sealed class CustomProperty<T>
    {
        public string group = "";
        public string key = "";
        public T value = default!;

        /// <summary>The mod whose script stored the value.</summary>
        [LeftOutIfNull]
        public string? mod;
    }
}

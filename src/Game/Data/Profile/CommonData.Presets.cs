using Vantrel.Core.GameMode.Campaign;

namespace Vantrel.Core;

// Lists and set-ups that the player saved under a name, and free values.
public sealed partial class CommonData
{
    /// <summary>A saved list of vehicles that bots must not use.</summary>
    public sealed class BanPickSaveInfo
    {
        public string bpName = "";
        public string[] banPickList = [];
    }

    /// <summary>A garage that the player has set up, and where vehicles stand in it.</summary>
    public sealed class GarageMapInfo
    {
        public string mapGuid = "";

        /// <summary>The places below hold instead of the map's own.</summary>
        public bool isOverridePosition;
        public Vector3 groundStartPosition;
        public Vector3 groundStartEulerAngles;
        public Vector3 navalStartPosition;
        public Vector3 navalStartEulerAngles;
        public Vector3 airStartPosition;
        public Vector3 airStartEulerAngles;
        public bool isSelected;

        /// <summary>Vehicles roll and sink in here.</summary>
        public bool isPhysics;
    }

    /// <summary>A line-up of the commander mode.</summary>
    public sealed class CommanderPreset
    {
        public string presetName = "";
        public string mapGuid = "";
        public List<PreviewInfo> previewInfos = [];

        /// <summary>The game has kept it, not the player: that of the next battle on this map takes its place.</summary>
        public bool isDraft;

        public sealed class PreviewInfo
        {
            public string vehicleGuid = "";
            public TeamManager.Team ownerTeam;
            public Vector3 position;
            public Vector3 eulerAngles;
        }
    }

    /// <summary>A campaign with the forces that begin it.</summary>
    public sealed class HistoricalPreset
    {
        public string presetName = "";
        public CampaignDocument campaign = new();
        public List<VehiclePreset> vehiclePresets = [];

        /// <summary>The player's side. Null for red.</summary>
        [LeftOutIfNull]
        public TeamManager.Team? playerTeam;

        /// <summary>The game's own texts in it, as they were written last. What the player has put in their place is his.</summary>
        [LeftOutIfNull]
        public List<GivenText>? givenTexts;

        public sealed class GivenText
        {
            public string key = "", text = "";
        }

        public sealed class VehiclePreset
        {
            /// <summary>Its load GUID.</summary>
            public string vehicleGuid = "";
            public TeamManager.Team ownerTeam;
            public int count;
        }
    }

    /// <summary>A value that screens and scripts keep under a group and a key. Each type of value has a list of its own.</summary>
    public sealed class CustomProperty<T>
    {
        public string group = "";
        public string key = "";
        public T value = default!;

        /// <summary>The mod whose script keeps it.</summary>
        [LeftOutIfNull]
        public string? mod;
    }
}

namespace Vantrel.Core;

// The player's choices for single vehicles. The "names" of vehicles here are the results of VehicleInfo.GetChoiceKey.
public sealed partial class CommonData
{
    /// <summary>Camera settings for one vehicle. A value counts only if the toggle before it is on.</summary>
    public sealed class CameraConfigure
    {
        public string vehicleGuid = "";
        public EToggleOption isOverrideHeight;
        public float height;
        public EToggleOption isOverrideFov;
        public float fov = 55;
        public EToggleOption isOverrideExtraDistance;
        public float extraDistance;
        public EToggleOption isOverrideNegativeExtraDistance;
        public float negativeExtraDistance;
        public EToggleOption isOverrideDefaultCameraDistance;
        public float defaultCameraDistance;
    }

    /// <summary>The ammunition of a vehicle, for each gun.</summary>
    public sealed class AmmunitionConfigure
    {
        public string vehicleName = "";
        public List<AmmunitionSlotInfo> slotInfoList = [];

        public sealed class AmmunitionSlotInfo
        {
            /// <summary>Identifies the gun by its ammunition.</summary>
            public string uuid = "";

            /// <summary>Number of rounds of each type, in the order of the gun's list.</summary>
            public int[] bulletArray = [];

            /// <summary>Names of the types in the player's order.</summary>
            public string[] bulletOrder = [];
        }
    }

    /// <summary>The folder with the textures that the player has chosen for a vehicle.</summary>
    public sealed class LocalCustomTexture
    {
        public string vehicleName = "";
        public string folderName = "";
    }

    public sealed class SightOverrideConfigure
    {
        public string vehicleName = "";
        public string overrideSightGuid = "";
    }

    /// <summary>The player's own rank, nation and era for a vehicle.</summary>
    public sealed class VehicleOverrideConfigure
    {
        public string vehicleGuid = "";
        public bool isRankOverride;
        public int overrideRank;
        public bool isNationOverride;
        public NationType overrideNation;
        public bool isEraOverride;
        public int overrideEra;
    }
}

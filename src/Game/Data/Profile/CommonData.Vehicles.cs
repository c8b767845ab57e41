namespace Vantrel.Core;

// Choices for single vehicles. What is called a vehicle's name here is its VehicleInfo.GetChoiceKey.
public sealed partial class CommonData
{
    /// <summary>The camera of one vehicle. A value counts while the toggle before it is opened.</summary>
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

    /// <summary>What a vehicle carries, gun by gun.</summary>
    public sealed class AmmunitionConfigure
    {
        public string vehicleName = "";
        public List<AmmunitionSlotInfo> slotInfoList = [];

        public sealed class AmmunitionSlotInfo
        {
            /// <summary>The gun, by its fire parameters.</summary>
            public string uuid = "";

            /// <summary>Rounds of each type, in the order of the gun's own list.</summary>
            public int[] bulletArray = [];

            /// <summary>Names of the types in the player's order.</summary>
            public string[] bulletOrder = [];
        }
    }

    /// <summary>The folder with the player's own textures for a vehicle.</summary>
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

    /// <summary>Rank, nation and era that the player gave a vehicle.</summary>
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

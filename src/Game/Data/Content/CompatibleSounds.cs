namespace Vantrel.Core;

/// <summary>Default sounds of shots. For shells, the first entry that matches is used, else the last one.</summary>
[StoredName("CompatibleBulletSndxSound")]
public sealed class CompatibleBulletSndxSound : ToolBarScriptableObject
{
    public Caliber[] calibers = [];
    public BulletSndxSound? bombSoundData;
    public BulletSndxSound? rocketSoundData;

    public sealed class Caliber
    {
        /// <summary>Smallest and largest calibre in millimetres.</summary>
        public Vector2 caliberRange;
        public BulletSndxSound? soundData;

        /// <summary>Bit field of nations: bit n stands for the nation with the number n, modulo 32.</summary>
        public NationType nationType;
    }
}

/// <summary>Default engine sounds. The first entry that matches the vehicle is used, else the last one.</summary>
[StoredName("CompatibleVehicleEngineSndxSound")]
public sealed class CompatibleVehicleEngineSndxSound : ToolBarScriptableObject
{
    public Engine[] engines = [];

    public sealed class Engine
    {
        /// <summary>Bit field of nations: bit n stands for the nation with the number n, modulo 32.</summary>
        public NationType nationTypes;

        /// <summary>Bit field of vehicle classes: bit n stands for the class with the number n, modulo 32.</summary>
        public VehicleType vehicleTypes;
        public VehicleEngineSndxSoundData? soundData;
    }
}

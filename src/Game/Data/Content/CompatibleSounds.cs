namespace Vantrel.Core;

/// <summary>Shots for guns that bring no sound of their own. The first entry that fits serves, or the last one.</summary>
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

        /// <summary>Several nations: bit n stands for the nation with the number n, modulo 32.</summary>
        public NationType nationType;
    }
}

/// <summary>Engines for vehicles that bring no sound of their own. The first entry that fits serves, or the last one.</summary>
[StoredName("CompatibleVehicleEngineSndxSound")]
public sealed class CompatibleVehicleEngineSndxSound : ToolBarScriptableObject
{
    public Engine[] engines = [];

    public sealed class Engine
    {
        /// <summary>Several nations: bit n stands for the nation with the number n, modulo 32.</summary>
        public NationType nationTypes;

        /// <summary>Several classes, in the same way.</summary>
        public VehicleType vehicleTypes;
        public VehicleEngineSndxSoundData? soundData;
    }
}

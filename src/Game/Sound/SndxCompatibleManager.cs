namespace Vantrel.Core;

/// <summary>Default sounds for guns and engines without sounds of their own, or whose sounds are not installed.</summary>
public sealed class SndxCompatibleManager : IManager<SndxCompatibleManager>
{
    private static BuiltInSndxCompatibleConfig Tables => GameRoot.GlobalCoreConfig.builtInSndxCompatibleConfig;

    /// <summary>Default sound of a shot: one for missiles, one for bombs; otherwise the first entry that fits nation and calibre, or the last one.</summary>
    public BulletSndxSound? GetBulletSound(NationType nation, BulletData? bullet)
    {
        if (bullet is null || Tables.compatibleBulletSndxSound is not { calibers: { Length: > 0 } entries } table)
            return null;
        if (bullet is ATGMBullet or ExplosionATGMBullet)
            return table.rocketSoundData;
        if (bullet is Bomb)
            return table.bombSoundData;

        return (Array.Find(entries, entry => Holds((int)entry.nationType, (int)nation) &&
            bullet.caliber >= entry.caliberRange.X && bullet.caliber <= entry.caliberRange.Y) ?? entries[^1]).soundData;
    }

    /// <summary>Default sound of an engine: the first entry that fits nation and class, or the last one.</summary>
    public VehicleEngineSndxSoundData? GetEngineSound(NationType nation, VehicleType vehicleType)
    {
        if (Tables.compatibleVehicleEngineSndxSound is not { engines: { Length: > 0 } entries })
            return null;

        return (Array.Find(entries, entry => Holds((int)entry.nationTypes, (int)nation) && Holds((int)entry.vehicleTypes, (int)vehicleType)) ?? entries[^1]).soundData;
    }

    public FlightSndxSoundData? GetFlightEngineSound(eFlightCausualType kind) => kind switch
    {
        eFlightCausualType.Fighter => Tables.fighterSoundData,
        eFlightCausualType.Helicopter => Tables.heliSoundData,
        _ => null
    };

    public FlightSndxSoundData? GetRotorSound() => Tables.heliRotorSoundData;

    /// <summary>Whether a set holds a value. Sets have 32 bits, and as there are more nations than that, some share a bit.</summary>
    private static bool Holds(int set, int value) => (set & 1 << value % 32) != 0;
}

namespace Vantrel.Core;

/// <summary>Changes a unit as long as it lasts. Content records hold such buffs for equipment, vehicles, guns and crews.</summary>
public abstract class SerializableBuffCaster
{
    /// <summary>Multiplied with others, not added.</summary>
    public bool isMultipleCoff = true;
    public float buffValue;
}

public sealed class SerializableBuffCasterRef : SafeRef<SerializableBuffCaster>;

/// <summary>A buff of one gun.</summary>
public abstract class AbstractTankFireBuffCaster : SerializableBuffCaster;

public sealed class AbstractTankFireBuffCasterSafeRef : SafeRef<AbstractTankFireBuffCaster>;

namespace Vantrel.Core;

/// <summary>The stress at which a metal flows, by the model of Johnson and Cook. Megapascals and kelvins.</summary>
public sealed class JohnsonCookMaterial
{
    public const float roomTemperature = 293;

    /// <summary>Where it begins to yield; how much and how steeply it hardens; how much speed and heat matter.</summary>
    public float A = 500, B = 600, n = 0.3f, C = 0.02f, m = 1;
    public float referenceStrainRate = 1;
    public float meltingTemperature = 1800;

    public float CalculateStress(float strain, float strainRate, float temperature)
    {
        float heat = Math.Clamp((temperature - roomTemperature) / (meltingTemperature - roomTemperature), 0, 1);
        return (A + B * MathF.Pow(strain, n)) * (1 + C * MathF.Log(strainRate / referenceStrainRate)) * (1 - MathF.Pow(heat, m));
    }
}

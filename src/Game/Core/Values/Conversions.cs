namespace Vantrel.Core;

/// <summary>Factors from metres per second to units for players.</summary>
public static class Conversions
{
    public const float KnotsPerMetreASecond = 1.9438444f;
    public const float KmhPerMetreASecond = 3.6f;
}

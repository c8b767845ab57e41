namespace Vantrel.Core;

/// <summary>From metres per second to what players read.</summary>
public static class Conversions
{
    public const float KnotsPerMetreASecond = 1.9438444f;
    public const float KmhPerMetreASecond = 3.6f;
}

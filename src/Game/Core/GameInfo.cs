namespace Vantrel.Core;

public static class GameInfo
{
    public const string Title = "Tarnhold";
}

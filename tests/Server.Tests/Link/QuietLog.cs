using GServerSharedLibs.Logger;

namespace Vantrel.Tests;

/// <summary>Drops the errors that tests provoke.</summary>
public sealed class QuietLog : LogService
{
    public override void Error(string message)
    {
    }
}

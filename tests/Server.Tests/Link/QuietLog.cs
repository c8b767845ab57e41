using GServerSharedLibs.Logger;

namespace Vantrel.Tests;

/// <summary>For tests that provoke errors: nobody wants to read them.</summary>
public sealed class QuietLog : LogService
{
    public override void Error(string message)
    {
    }
}

namespace Vantrel.Engine;

/// <summary>For records that keep something in memory which their stored fields only stand for, such as a dictionary.</summary>
public interface IStoredCallbacks
{
    void BeforeStoring();
    void AfterReading();
}

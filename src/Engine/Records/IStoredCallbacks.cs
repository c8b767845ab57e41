namespace Vantrel.Engine;

/// <summary>For records with data in memory that is stored through other fields, such as a dictionary.</summary>
public interface IStoredCallbacks
{
    void BeforeStoring();
    void AfterReading();
}

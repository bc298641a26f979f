#pragma once

#include <QTimer>
#include <QWidget>

#include <deque>

class ClientModel;

// Draws what the node has received and sent lately, in KB/s. A full graph has 800 samples, however long it covers.
class TrafficGraphWidget : public QWidget
{
    Q_OBJECT

public:
    explicit TrafficGraphWidget(QWidget* parent);

    // Null at the end: the model goes then.
    void setClientModel(const ClientModel* modelIn);
    // Empties the graph, as the samples lie closer then, or farther apart.
    void setGraphRangeMins(int mins);
    int getGraphRangeMins() const { return rangeMinutes; }
    void clear();
    void updateRates();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    using Samples = std::deque<float>; // the newest first

    void NoteTotals();
    int HeightOf(float value) const; // the place of a rate
    void DrawLevel(QPainter& painter, float step) const;
    void DrawCurve(QPainter& painter, const Samples& samples, const QColor& color) const;

    const ClientModel* model = nullptr;
    QTimer sampleTimer;
    int rangeMinutes = 0;
    float peakRate = 0;
    Samples inSamples;
    Samples outSamples;
    quint64 lastBytesReceived = 0;
    quint64 lastBytesSent = 0;
};

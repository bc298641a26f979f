/*
 * A timer compares the model's byte totals with those noted at the last tick and turns each
 * difference into a rate. The rates go into one queue for each direction, and the highest of them
 * into `peakRate`, which scales the whole drawing. Painting only reads this state, so the code
 * that changes the samples asks for an update. Setting the range gives the timer its interval and
 * starts it.
 */
#include "qt/tools/traffic_graph_widget.h"

#include "qt/models/client_model.h"

#include <QPainter>
#include <QPainterPath>

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t kSamples = 800;
constexpr int kMargin = 10;

} // namespace

TrafficGraphWidget::TrafficGraphWidget(QWidget* parent) : QWidget(parent)
{
    connect(&sampleTimer, &QTimer::timeout, this, &TrafficGraphWidget::updateRates);
}

void TrafficGraphWidget::setClientModel(const ClientModel* modelIn)
{
    model = modelIn;
    NoteTotals();
}

void TrafficGraphWidget::setGraphRangeMins(int mins)
{
    rangeMinutes = mins;
    // Five minutes give 300,000 / 800 = 375 ms between samples.
    sampleTimer.start(mins * 60'000 / int{kSamples});
    clear();
}

void TrafficGraphWidget::clear()
{
    inSamples.clear();
    outSamples.clear();
    peakRate = 0;
    // Without this the first new sample would count the traffic since the last tick before the
    // clearing.
    NoteTotals();
    sampleTimer.start();
    update();
}

void TrafficGraphWidget::NoteTotals()
{
    if (!model)
        return;
    lastBytesReceived = model->getTotalBytesRecv();
    lastBytesSent = model->getTotalBytesSent();
}

void TrafficGraphWidget::updateRates()
{
    if (!model)
        return;
    const auto take = [this](Samples& samples, quint64 nBytes) {
        // 3,840 bytes in 375 ms are 3.75 KB, and so 10 KB/s.
        samples.push_front(static_cast<float>(nBytes) / 1024 * 1000 / static_cast<float>(sampleTimer.interval()));
        if (samples.size() > kSamples)
            samples.pop_back();
        peakRate = std::max(peakRate, *std::ranges::max_element(samples));
    };
    // Found anew from both queues, so that the scale shrinks once a high sample has dropped out.
    peakRate = 0;
    take(inSamples, model->getTotalBytesRecv() - lastBytesReceived);
    take(outSamples, model->getTotalBytesSent() - lastBytesSent);
    NoteTotals();
    update();
}

int TrafficGraphWidget::HeightOf(float value) const
{
    // Pixels count downwards: with a height of 120 and a peak of 50, rate 0 lies at 110, 25 at 60
    // and 50 at 10. The peak must be above zero.
    const int nPlot = height() - 2 * kMargin;
    return kMargin + nPlot - static_cast<int>(static_cast<float>(nPlot) * value / peakRate);
}

void TrafficGraphWidget::DrawLevel(QPainter& painter, float step) const
{
    painter.drawText(kMargin, HeightOf(step) - 2, QString("%1 %2").arg(step).arg(tr("KB/s")));
    for (int i = 1; static_cast<float>(i) * step < peakRate; ++i) {
        const int y = HeightOf(static_cast<float>(i) * step);
        painter.drawLine(kMargin, y, width() - kMargin, y);
    }
}

void TrafficGraphWidget::DrawCurve(QPainter& painter, const Samples& samples, const QColor& color) const
{
    if (samples.empty())
        return;
    const int nRight = width() - kMargin, nBottom = height() - kMargin;
    QPainterPath path(QPoint(nRight, nBottom));
    int x = nRight;
    for (size_t i = 0; i < samples.size(); ++i) {
        // Divided by the full number of samples, not by those at hand, so a young graph fills only
        // the right part. Multiplying first keeps the integer division from giving zero.
        x = nRight - (width() - 2 * kMargin) * static_cast<int>(i) / int{kSamples};
        path.lineTo(x, HeightOf(samples[i]));
    }
    // Down to the base line below the oldest sample, so that the filled area has a flat bottom.
    path.lineTo(x, nBottom);
    QColor halfClear(color);
    halfClear.setAlpha(128);
    painter.fillPath(path, halfClear);
    painter.setPen(color);
    painter.drawPath(path);
}

void TrafficGraphWidget::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    // Neither the logarithm nor the division in HeightOf can do with zero.
    if (peakRate <= 0)
        return;
    const int nBottom = height() - kMargin;
    // The largest power of ten that is not above the peak: 100 for 250, whose finer lines then lie
    // 10 apart.
    const float step = std::pow(10.0F, std::floor(std::log10(peakRate)));
    if (peakRate / step <= 3) { // a finer scale, which the coarse one is drawn over
        painter.setPen(QColor(Qt::gray).darker());
        DrawLevel(painter, step / 10);
    }
    painter.setPen(Qt::gray);
    painter.drawLine(kMargin, nBottom, width() - kMargin, nBottom);
    DrawLevel(painter, step);
    DrawCurve(painter, inSamples, Qt::green);
    DrawCurve(painter, outSamples, Qt::red);
}
